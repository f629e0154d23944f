#pragma once

#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/scroller/modal_vovudi_vevov_scroll_single1.hpp"
#include "features/decorating/side/modal_node_completed3.hpp"
#include "tests/journeys/support/journey.hpp"

// A journey into Cosima's rooms.
class RoomsJourney : public Journey {
protected:
    using Season = ProgressCraftingLiveOperation;
    static constexpr double seasonLeft = 11 * day - 10 * hour;  // at the first moment
    static constexpr int tokens = 27, tickets = 14;

    static ModalVovudiVevov* rooms() { return ModalVovudiVevov::Open(); }
    bool atRest() { return dialog<ModalVovudiVevov>() && !rooms()->animationScreen()->activeSelf(); }
    int64_t crafts(int32_t recipe) { return stored("crafting_recipes", std::to_string(recipe))["crafts"].integer(); }
    // Behind the game's back; it hears of it with its next reply.
    void own(int32_t supply, int32_t amount) {
        server.setRow(me(), "crafting_items", std::to_string(supply), {{"type", supply}, {"amount", amount}});
    }
    void hearOfIt() {
        send("SchedulerSetFlag",
             {{"schedulerId", Season::GetActiveLiveOp()->id()}, {"flag", "has_seen"}, {"value", 1}});
    }
    void furnish(const CraftingNode& room, size_t pieces = 5) {
        for (size_t i = 0; i < pieces; ++i)
            send("CraftingRecipe", {{"craftingRecipeId", room.childNodes()[i].nodeId()}});
    }
    void arrive(JourneyStart how) {
        begin(std::move(how));
        waitFor([] { return Season::GetActiveLiveOp() && Season::GetActiveLiveOp()->isReady(); });
        constexpr int levels = 13500;  // all claimed, so that none interrupts
        server.setRow(me(), "reward_milestones", std::to_string(levels), {{"type", levels}, {"last_claim", 2400}});
    }
    void open() {
        hearOfIt();
        tap("rooms/enter");
        waitFor([&] { return atRest(); });
    }
    void enter(int room) {
        tap("room" + std::to_string(room));
        waitFor([] { return rooms()->isStateRoom(); });
    }
    void collect() {
        waitFor([&] { return dialog<ModalNodeCompleted3>(); });
        run(6);
        Ref celebration = dialog();
        tapText("button_collect");
        waitFor([&] { return !celebration; });
    }
};

#include "common/settings/constants.hpp"
#include "data/user/user.hpp"
#include "display/tokens/crafting_item_seen_manager.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "framework/screens/context.hpp"
#include "lobby/queue/main_queue.hpp"
#include "tests/journeys/support/journey.hpp"

namespace {
class DecoratingJourney : public Journey {
protected:
    using Season = ProgressCraftingLiveOperation;
    static constexpr double seasonLeft = 11 * day - 10 * hour;  // at the first moment

    Season& arrive() {
        begin({.player = "settled", .popUps = true});
        waitFor([] { return Season::GetActiveLiveOp() && Season::GetActiveLiveOp()->isReady(); });
        return *Season::GetActiveLiveOp();
    }
    void own(int32_t supply, int32_t amount) {
        server.setRow(me(), "crafting_items", std::to_string(supply), {{"type", supply}, {"amount", amount}});
    }
    bool crafts(int32_t recipe) { return send("CraftingRecipe", {{"craftingRecipeId", recipe}})["code"] == Value(1); }
};
}  // namespace

TEST_F(DecoratingJourney, EverythingCanBeCraftedInItsOrder) {
    Season& season = arrive();
    EXPECT_FALSE(crafts(1101)) << "without supplies";
    for (int32_t supply : season.findAllCraftingItemIds()) own(supply, 100);
    EXPECT_FALSE(crafts(1201) || crafts(1001) || crafts(1000));

    int64_t before = storedAmount(27);
    for (const CraftingNode& area : season.Nodes()) {
        for (const CraftingNode& room : area.childNodes()) {
            EXPECT_EQ(season.getActiveRoomNode(), &room);
            for (const CraftingNode& decoration : room.childNodes()) ASSERT_TRUE(crafts(decoration.nodeId()));
            ASSERT_TRUE(room.canCraft() && crafts(room.nodeId()));
        }
        ASSERT_TRUE(crafts(area.nodeId()));
    }
    EXPECT_TRUE(season.isEventComplete());
    EXPECT_EQ(storedAmount(27) - before, 55'500);
    EXPECT_FALSE(crafts(1001)) << "a room pays once";

    own(6, 9);  // a welcome mat takes four
    Value crafted;
    season.craftItem(
        *CraftingNode(1103).nodeRow(), [&](auto& reply) { crafted = reply["numCrafted"]; }, Season::Craft::All);
    waitFor([&] { return !crafted.none(); });
    EXPECT_EQ(crafted, Value(2));
    EXPECT_EQ(stored("crafting_items", "6")["amount"].number(), 1);
    EXPECT_EQ(stored("crafting_recipes", "1001")["children_crafted"], Value(5));
}

TEST_F(DecoratingJourney, ChaptersAreCraftedByTheirInk) {
    begin({.rows = R"({"crafting_recipes": {"5100": {"type": 5100, "progress": 80}}})"});
    EXPECT_FALSE(crafts(5102));
    EXPECT_TRUE(crafts(5101) && crafts(5102));
    EXPECT_FALSE(crafts(5102) || crafts(5103) || crafts(5100) || crafts(262));
}

TEST_F(DecoratingJourney, TheEndWaitsForTheDialogAndTheLobbysQueue) {
    pass(seasonLeft - minute);
    Season& season = arrive();
    own(1, 7);
    int64_t before = storedAmount(27);
    EXPECT_NE(send("LiveOpsProgressCraftingEnd", {{"schedulerId", season.id()}})["code"], Value(1)) << "too early";
    server.forgetCommands();
    // Of the next season, which would close this one. The game asks again and again.
    for (int time = 0; time < 20; ++time) server.refuseNext("LiveOpsResetProgressCrafting");
    season.endPauseSet();
    run(70);
    EXPECT_FALSE(season.ended());

    Game::Me()->defaultRow()->set("skip_main_queue_pops", 0);
    Context::Get<MainQueue>()->destroyNow();
    MonoModal::CloseAll();
    Ref queue = &Game::Context()->object().add<MainQueue>();
    waitFor([&] { return dialog(); });
    season.endPauseDisable();
    season.endTryAction();
    run(1);
    EXPECT_FALSE(season.ended());
    waitFor([&] {
        if (dialog()) back();
        return queue->completed();
    });
    waitFor([&] { return season.ended(); });
    EXPECT_EQ(server.commands("LiveOpsProgressCraftingEnd").size(), 1u);
    EXPECT_EQ(storedAmount(27), before + 210);
    own(6, 4);
    EXPECT_FALSE(crafts(1103)) << "between seasons";
    server.forgetMishaps();
}

TEST_F(DecoratingJourney, WhoWasAwayIsPaidForHisLeftoversOnce) {
    // Letters that expire meanwhile would pay what lies in them.
    server.setDefinition("settings", Constants::Settings::LetterLifetime, {{"value", static_cast<int64_t>(999 * day)}});
    int32_t first = arrive().id();
    int64_t before = storedAmount(27);
    for (double away : {seasonLeft + day, 60 * day}) {
        own(1, 7);
        restart(away);
        run(2);
        EXPECT_EQ(storedAmount(27), before += 210);
    }
    auto expectToBeTold = [&] {
        waitFor(
            [&] {
                if (!shows("x14") && dialog()) back(), run(1);
                return shows("x14");
            },
            60);
    };
    restart(minute);  // before he could be told
    Value sold = stored("personal")["leftovers_sold"];
    expectToBeTold();
    restart(minute);  // before he has read it
    for (const char* season : {"both", "a later one that leaves the same"}) {
        SCOPED_TRACE(season);
        server.setRow(me(), "personal", "", {{"leftovers_sold", sold}});
        send("EmptyRequest");
        expectToBeTold();
        const std::string purse = textAt("wallet/tokens/body/amount");
        tapText("button_collect");
        EXPECT_NE(textAt("wallet/tokens/body/amount"), purse) << "it rises as they land";
        run(2);
        EXPECT_EQ(textAt("wallet/tokens/body/amount"), purse);
        EXPECT_TRUE(stored("personal")["leftovers_sold"].text().empty());
        EXPECT_FALSE(shows("x14"));
    }
    own(1, 7);
    send("LiveOpsProgressCraftingEnd", {{"schedulerId", first}});
    EXPECT_EQ(storedAmount(27), before) << "these belong to the new season";
}

TEST_F(DecoratingJourney, AFinishedRoomPaysAlsoHimWhoHasNotSeenItSince) {
    arrive();
    for (int piece = 1101; piece <= 1105; ++piece)
        server.setRow(me(), "crafting_recipes", std::to_string(piece), {{"type", piece}, {"crafts", 1}});
    int64_t before = storedAmount(27), tickets = storedAmount(14);
    restart(seasonLeft + day);
    waitFor([&] { return storedAmount(27) == before + 1000; });
    EXPECT_EQ(storedAmount(14), tickets + 10) << "the gift of the next room";
    EXPECT_EQ(stored("stats", "total_finish_rooms")["c"], Value(1));
    EXPECT_NE(send("SeasonRewardsClaim")["code"], Value(1));
}

TEST_F(DecoratingJourney, TheSalonPassLastsForItsSeason) {
    arrive();
    server.setRow(me(), "event_seasons", "1", {{"type", 1}, {"has_pass", 1}, {"has_bundle_pass", 1}});
    server.setRow(me(), "currencies", "202", {{"type", 202}, {"amount", 400}});  // and it has brought much
    for (auto [away, owned] : {std::pair(day, 1), {seasonLeft, 0}}) {
        restart(away);
        run(2);
        for (const char* pass : {"has_pass", "has_bundle_pass"})
            EXPECT_EQ(stored("event_seasons", "1")[pass].number(), owned) << pass;
    }
}

TEST_F(DecoratingJourney, SuppliesBringAToastWithTheDecorationFromItsPack) {
    Season& season = arrive();
    own(6, 4);
    send("SchedulerSetFlag", {{"schedulerId", season.id()}, {"flag", "has_seen"}, {"value", 1}});
    for (const char* note : {"ToastsSeen", "CraftingItemSeen"}) server.delayNextReply(note, minute);
    CraftingItemSeenManager::setSeen(6);
    Season::TryShowToast(CraftingNode(1103).cost());
    look("toast", 2);
    EXPECT_TRUE(shows(CraftingNode(1103).nodeRow()->getString("name")));
    EXPECT_EQ(stored("crafting_recipes", "1103")["toast_seen"], Value(1));
    run(1.5);
    season.craftItem(*CraftingNode(1103).nodeRow(), {});
    EXPECT_TRUE(waitFor([&] { return stored("crafting_recipes", "1103")["crafts"] == Value(1); }, 5))
        << "what he taps need not wait until that is noted";
}

#include "base/text/format.hpp"
#include "common/rules/payouts.hpp"
#include "data/user/user.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/tweens.hpp"
#include "features/collections/looks/customizations.hpp"
#include "features/collections/looks/look_items.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/collections/payout/modal_reward_display_message.hpp"
#include "framework/dialogs/modal_blocker.hpp"
#include "framework/screens/context.hpp"
#include "lobby/observers/main_observers.hpp"
#include "net/pipeline/server_request.hpp"
#include "services/links/bonus_codes.hpp"
#include "sync/conversion/item_conversion_sequence.hpp"
#include "tests/journeys/support/journey.hpp"
#include "tests/journeys/support/sight.hpp"

class CollectionsJourney : public Journey {
protected:
    // So many different things: currencies, the points of a contest first, then power-ups.
    static TabulonMLPtr things(size_t count) {
        const int32_t currencies[] = {11, 27, 14, 4, 13, 23, 100, 2};
        TabulonMLPtr all = TabulonML::Make(List());
        for (size_t i = 0; i < count; ++i)
            all->merge(i < std::size(currencies)
                           ? Helpers::CreatePayoutZML("currencies", currencies[i], "+=", i == 1 ? 2500 : 3)
                           : Helpers::CreatePayoutZML("power_ups", static_cast<int32_t>(i - 7), "+=", 1));
        return all;
    }
    std::string rows() {
        std::string counts;
        for (MLDisplay* row : dialog()->object().getAllBelow<MLDisplay>())
            counts += std::to_string(row->chicklets().size());
        return counts;
    }
    bool gone() {
        return waitFor([] { return MonoModal::OpenModals().empty(); });
    }
};

TEST_F(CollectionsJourney, ABonusCodeFliesIntoTheCounters) {
    begin("settled");
    server.loseNextReply("BonusCode");
    int heard = 0;
    Helpers::ApplyBonusCode("MARIGOLD", [&](const ServerRequest&) { ++heard; });
    ASSERT_TRUE(waitFor([&] { return dialog<ModalItemsReceived>(); }));
    film("intro", 2.4, 8);
    look("received");
    tapText("button_collect");
    run(1);
    EXPECT_EQ(textAt("strip/tokens/body/amount"), Sight::withoutMarkup(Format::grouped(12'400)))
        << "nothing has landed yet";
    EXPECT_EQ(textAt("strip/tickets/body/amount"), "60");
    film("flight", 0.9, 5);
    look("counted", 0);
    EXPECT_EQ(textAt("strip/tokens/body/amount"), Sight::withoutMarkup(Format::grouped(13'400)));
    EXPECT_EQ(heard, 0);
    gone();
    EXPECT_EQ(heard, 1);
    EXPECT_EQ(storedAmount(27), 13'400);
}

TEST_F(CollectionsJourney, OneThingOrTwenty) {
    begin("rich");
    const std::pair<size_t, const char*> cases[] = {{1, "1"}, {3, "3"}, {4, "22"}, {6, "33"}, {7, "331"}, {20, "776"}};
    for (auto [count, expected] : cases) {
        int resumed = 0;
        ModalItemsReceived::Make(things(count), {.resumeUpdate = [&] { ++resumed; }});
        look(std::to_string(count) + " things", 2.6);
        EXPECT_EQ(rows(), expected);
        back();
        if (count == 20) look("all counted", 2.2);
        gone();
        EXPECT_EQ(resumed, 2);
    }
}

// Power-ups that are paid as a currency have become others by the time they land.
TEST_F(CollectionsJourney, CountersEndAtTheServersAmounts) {
    begin({.player = "settled", .rows = R"({"currencies": {"2": {"type": 2, "amount": 2200}}})"});
    send("BonusCode", {{"code", "MARIGOLD"}});  // which nobody has shown
    ModalItemsReceived::Make(TabulonML::Make(send("LevelUp2")["payout"]));
    tapText("button_collect");
    run(1);
    EXPECT_EQ(textAt("strip/tokens/body/amount"), Sight::withoutMarkup(Format::grouped(13'400)));
    int before = std::stoi(textAt("strip/powerUps/body/amount"));
    look("counted", 1.2);
    EXPECT_EQ(std::stoi(textAt("strip/powerUps/body/amount")), before + 5);
    float veil = 1;
    waitFor([&] {
        if (auto* modal = dialog<ModalItemsReceived>()) veil = modal->blocker()->blocker()->get<CanvasGroup>()->alpha();
        return !dialog();
    });
    EXPECT_LT(veil, 0.3f) << "the lobby would flash up";
    gone();

    ModalRewardDisplayMessage::Make([](auto& modal) { modal.init({}); }, "modal_reward_message");
    tapText("button_collect");
    look("thanks", 2.9);
    gone();
}

TEST_F(CollectionsJourney, HoweverTheDialogEndsNothingStaysBehind) {
    begin("settled");
    auto& observers = *Context::Get<MainObservers>();
    auto shownTokens = [] { return (*Game::Me())["local_currencies"]->get(27)->getInt("amount"); };
    for (int ending = 0; ending < 3; ++ending) {
        SCOPED_TRACE(ending);
        Ref<ModalItemsReceived> modal = ModalItemsReceived::Make(things(2));
        EXPECT_TRUE(observers.isPaused());
        tapText("button_collect");
        tap("claimScreen");
        EXPECT_GT(Tweens::current().speed(), 1);
        EXPECT_EQ(shownTokens(), 9'900);
        run(0.2);
        if (ending == 1) modal->close();
        if (ending == 2) modal->object().destroy();
        gone();
        run(2);
        EXPECT_EQ(Tweens::current().speed(), 1);
        EXPECT_EQ(shownTokens(), 12'400);
        EXPECT_FALSE(observers.isPaused());
    }
}

TEST_F(CollectionsJourney, CallersHaveTheirOwnWaysToClaim) {
    begin("settled");
    std::string heard;
    auto tell = [&](const char* word) { return [&heard, word] { heard += word; }; };
    ItemConversionSequence::sequenceComplete->add(tell("converted "));

    ModalItemsReceived::Make(Helpers::CreatePayoutZML("stats", 1, "+=", 1), {.resumeUpdate = tell("hidden ")});
    ModalItemsReceived::Make(*ServerRequest::unsent("Claim"), tell("empty "));
    EXPECT_EQ(std::exchange(heard, {}), "hidden empty converted ");
    EXPECT_EQ(dialog(), nullptr);

    ModalItemsReceived::MakeRestore(things(2))->setCachedItemConversions({});
    look("restored", 2.6);
    tapText("button_collect");
    gone();
    EXPECT_EQ(std::exchange(heard, {}), "converted ");

    auto* pass = ModalItemsReceived::MakeBingoPass(things(3), {.onTapClaim = tell("tapped ")});
    run(1);
    pass->addItemToTray(&Template::find("chicklet/tokenLook")->copy(nullptr));
    look("pass", 2.6);
    EXPECT_EQ(rows(), "21");
    EXPECT_EQ(pass->object().getBelow<MLDisplay>()->object().get<CanvasGroup>()->alpha(), 1) << "the late row shows";
    tapText("button_collect");
    run(6);
    EXPECT_EQ(std::exchange(heard, {}), "tapped ");
    ASSERT_EQ(dialog(), pass) << "it waits for its caller";
    pass->animateOut();
    gone();

    ModalItemsReceived::Make(things(2), {.autoClaim = true});
    look("by itself", 2.4);
    EXPECT_FALSE(shows("button_collect"));
    tap("claimScreen");
    run(1);
    EXPECT_EQ(dialog(), nullptr) << "who has claimed it and goes on is not held up";
}

// Both functions are called by tutorials, by name.
TEST_F(CollectionsJourney, WhatATutorialGivesIsShownAndPaidOnce) {
    constexpr int tutorial = 20000;
    server.setDefinition("tutorials", tutorial,
                         {{"key_name", "TutorialLobby"},
                          {"req_ml", "[]"},
                          {"payout", R"([
            {"type": "cell", "rowSet": "currencies", "rowKey": "27", "column": "amount", "operator": "+=", "target": 100},
            {"type": "cell", "rowSet": "customizations", "rowKey": "6", "column": "unlocked", "operator": "=", "target": 1}
        ])"},
                          {"payout_seen", R"([
            {"type": "cell", "rowSet": "customizations", "rowKey": "5", "column": "unlocked", "operator": "=", "target": 1}
        ])"}});
    begin("settled");
    auto call = [](const char* type, const char* name, const List& values) {
        (*ClassInfo::find(type)->function(name))(nullptr, values);
    };
    int64_t before = storedAmount(27);
    call("ModalItemsReceived", "MakeTutorialPayoutLobby", {});
    tapText("button_collect");
    tapText("button_continue");  // the lobby has seen the dauber, too
    gone();
    EXPECT_EQ((*Game::Me())["currencies"]->get(27)->getInt("amount"), before + 100) << "at once, without the server";
    for (int times = 0; times < 2; ++times) send("TutorialSeen2", {{"tutorial", "TutorialLobby"}});
    EXPECT_EQ(storedAmount(27), before + 100);
    look("paid");

    call("ModalUnlockedCollections", "initTutorialDaubs", {tutorial});
    look("a new dauber", 2);
    EXPECT_EQ(dialog()->object().getAllBelow<ChickletCustomizationItem>().size(), 1u);
    EXPECT_EQ(stored("customizations", "5")["unlocked"], Value(1));
}

TEST_F(CollectionsJourney, ChestsOfARewardAreOpenedWithIt) {
    constexpr int chests = 10, crate = 11;
    begin("settled");
    server.setRow(me(), "currencies", "10", {{"type", chests}, {"amount", 3}});
    Value reply = send("ShopBuy", {{"id", crate}, {"item_conversions_auto", "1"}});
    ASSERT_TRUE(reply["item_conversions"].ifMap());
    bool seen = false;
    ItemConversionSequence({{"15", reply["item_conversions"]["15"]}}, CanvasManager::Layer::Modal).run([&] {
        seen = true;
    });
    film("chest", 5, 8);
    waitFor([&] { return seen; });
    EXPECT_EQ(storedAmount(chests), 0);
}

TEST_F(CollectionsJourney, OnlyLooksThatWereWonAreWorn) {
    begin({.player = "settled", .rows = R"({"users": {"": {"level": 11}}, "customizations": {"5": null},
                                            "currencies": {"2": {"type": 2, "amount": 2200}}})"});
    Context::Get<MainObservers>()->pause();
    const struct {
        const char* command;
        Map parameters;
        int code;
    } steps[] = {
        {"DauberEquip", {{"typeId", 5}}, 0},
        {"CustomizationUnlock", {{"customizationId", 5}}, 0},
        {"CustomizationSetValue", {{"customizationId", 5}, {"key", "unlocked"}, {"value", 1}}, 0},
        {"LevelUp2", {}, 1},
        {"DauberEquip", {{"typeId", 5}}, 1},
        {"CustomizationSetValue", {{"customizationId", 5}, {"key", "seen_unlocked"}, {"value", 1}}, 1},
        {"CustomizationUnlock", {{"customizationId", 102}}, 1},
        {"DauberEquip", {{"typeId", 102}}, 0},
        {"CustomizationEquip", {{"customizationId", 102}, {"customizationSlotId", 2}}, 1},
    };
    for (auto& [command, parameters, code] : steps)
        EXPECT_EQ(send(command, parameters)["code"], Value(code)) << command;
    restart(hour);
    EXPECT_EQ(Customizations::getCustomization(1)->id(), 5);
    EXPECT_EQ(Customizations::getCustomization(2)->id(), 102);
    EXPECT_FALSE(Customizations::customizationUnlocked(6));
}

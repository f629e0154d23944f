#include "base/time/clock.hpp"
#include "base/value/json.hpp"
#include "common/platform/navigation.hpp"
#include "data/user/user.hpp"
#include "engine/input/reach.hpp"
#include "engine/run/app_events.hpp"
#include "engine/services/scripted_outside.hpp"
#include "features/clubs/news/modal_club_unlocked.hpp"
#include "features/collections/looks/customizations.hpp"
#include "features/collections/looks/modal_customization_info.hpp"
#include "features/collections/looks/modal_unlocked_collections.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/gifts/daily/modal_daily_reward.hpp"
#include "features/minigames/games/mono_minigame.hpp"
#include "features/news/modal_news.hpp"
#include "features/progression/levelup/modal_level_up_v2.hpp"
#include "features/progression/restoring/modal_post_game_progression_book_base.hpp"
#include "features/social/chat/shared_chat_client.hpp"
#include "features/store/shop/modal_progression_shop.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "features/wheel/dialog/modal_daily_spin_v2.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/lobby_pause.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "lobby/observers/main_observers.hpp"
#include "lobby/pregame/dialogs/modal_progression_pre_game.hpp"
#include "lobby/queue/main_queue.hpp"
#include "net/commands/account/session.hpp"
#include "net/commands/connection.hpp"
#include "net/diagnostics/big_data.hpp"
#include "net/pipeline/server_time.hpp"
#include "tests/journeys/support/journey.hpp"

class QueueJourney : public Journey {
protected:
    static constexpr const char* contestWon =
        R"({"tournament_prizes": {"1": {"tournament_id": 1, "tournament_type": 1, "tier_id": 1, "rank": 1}}})";
    static constexpr const char* leftBehind =
        R"({"unclaimed_rewards": {"1": {"type": 1, "payout": "[{\"type\": \"cell\", \"rowSet\": \"currencies\", )"
        R"(\"rowKey\": \"27\", \"column\": \"amount\", \"operator\": \"+=\", \"target\": 500}]"}}})";

    static MainQueue& queue() { return *Context::Get<MainQueue>(); }
    void arrive() {
        waitFor([] { return queue().completed(); });
    }
    void win(int32_t currency, int32_t amount) {
        server.setRow(me(), "currencies", std::to_string(currency), {{"type", currency}, {"amount", amount}});
        send("EmptyRequest");
    }
    // He is quick, and the server is slow to say that the Daily Gift may pop up.
    void openBeforeAPopUp(const char* button, const char* command = "RollCall", JourneyStart who = {"settled"}) {
        server.delayNextReply(command, 10);
        server.forgetCommands();
        who.popUps = true;
        who.waits = false;
        begin(who);
        auto asked = [&] { return server.commands(command).size() == 1; };
        waitFor([&] { return robot.tap("choices/guest", 0.1) || asked(); }, 30);
        waitFor([&] { return asked() && robot.tap(button, 0.1); }, 30);
    }
};

TEST_F(QueueJourney, TheFirstLobbyIsCalm) {
    begin({.popUps = true});
    bool popped = false;
    MonoModal::OnModalOpen->add([&](MonoModal&) { popped = true; });
    arrive();
    look("first lobby", 5);
    EXPECT_FALSE(popped);
}

TEST_F(QueueJourney, WhoClosesAStorysEndingGoesOnToTheNextStory) {
    constexpr const char* ended =
        R"({"crafting_recipes": {"5300": {"progress": 1000}}})";  // by a round that was cut off
    begin({.player = "settled", .rows = ended, .popUps = true, .dailyGift = false});
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    tapText("button_collect");
    waitFor([&] { return dialog<ModalPostGameProgressionBookBase>(); });
    back();
    arrive();
    waitFor([&] { return stored("crafting_recipes", "5400")["unlocked"] == Value(1); });
}

TEST_F(QueueJourney, WhatHasOpenedIsNotIntroducedBeforeTheBookThatHeHasJustRestored) {
    constexpr const char* restored =
        R"({"users": {"": {"level": 7}}, "crafting_recipes": {"5100": {"type": 5100, "crafts": 1}}})";
    begin({.rows = restored, .popUps = true, .dailyGift = false, .unlocks = true});
    bool popped = false;
    MonoModal::OnModalOpen->add([&](MonoModal&) { popped = true; });
    waitFor([&] { return stored("crafting_recipes", "5200")["unlocked"] == Value(1); }, 40);
    EXPECT_FALSE(popped || dialog());
}

TEST_F(QueueJourney, NothingPopsUpBehindTheCurtainAndAStepThatTakesLongIsReported) {
    server.setSetting("BigData_logs", Map{{"QA", List{"MainQueue"}}});
    int behindTheCurtain = 0;
    begin({.player = "settled", .profile = "phone-android", .popUps = true, .prepare = [&] {
               MonoModal::OnModalOpen->add([&](MonoModal&) {
                   behindTheCurtain += Context::Get<MainQueue>() && !ModalScreenTransition::isAway();
               });
           }});
    waitFor([&] { return dialog<ModalDailyReward>(); });
    robot.run(0.2);
    robot.tapAt(Reach::objectsAt("openMenu")[0]->worldRect().centre());
    EXPECT_TRUE(dialog<ModalDailyReward>()) << "who was about to open the menu gets no shop";
    EXPECT_EQ(behindTheCurtain, 0);
    run(28);
    EXPECT_FALSE(BigData::HasPendingEvents());
    waitFor(BigData::HasPendingEvents, 3);
    EXPECT_NE(Json::write(BigData::PopEvents()).find("checkProgression"), std::string::npos);
    EXPECT_TRUE(dialog<ModalDailyReward>()) << "it is not cut short";
}

TEST_F(QueueJourney, ATutorialOfTheLobbyIsWaitedForAndOneOfAnEventIsNot) {
    for (const char* list : {"mainqueue_tutorials_progression", "event_unlocks"}) {
        SCOPED_TRACE(list);
        server.setSetting("mainqueue_tutorials_progression", List());
        server.setSetting(list, List{"devOnce"});
        begin({.player = "dev", .rows = R"({"users": {"": {"level": 1}}})", .popUps = true, .waits = false});
        auto playing = [] { return !Zolvane::Tutorial::Tutorial::Running().empty(); };
        waitFor([&] { return robot.tap("choices/guest", 0.1) || playing(); }, 30);
        waitFor(playing, 30);
        EXPECT_TRUE(queue().isEventTutorialsReady());
        EXPECT_EQ(queue().completed(), list == std::string_view("event_unlocks"));
        waitFor([&] { return !playing(); });
        arrive();
        waitFor([&] { return stored("tutorials", "devOnce")["seen"] == Value(1); });
        tap("play");
    }
}

TEST_F(QueueJourney, WhatThePlayerIsOwedComesFirstAndALessonLast) {
    server.setSetting("mainqueue_tutorials_progression", List{"devOnce"});
    server.setSetting("lobby_pop_ups_per_visit", 9);
    begin({.player = "dev",
           .rows = R"({"users": {"": {"level": 5}}, "currencies": {"2": {"type": 2, "amount": 1100}},
                       "iaps": {"12011": {"type": 12011, "buys": 1, "uses": 0}}})",
           .popUps = true,
           .waits = false});
    waitFor([&] { return robot.tap("choices/guest", 0.1) || shows("missing_sales_packages"); }, 30);
    waitFor([&] { return shows("missing_sales_packages"); }, 30);
    tapText("okay");
    tapText("button_collect");
    waitFor([&] { return dialog<ModalLevelUpV2>(); });
    EXPECT_TRUE(Zolvane::Tutorial::Tutorial::Running().empty());
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    tapText("button_collect");
    waitFor([&] {
        if (dialog()) dialog()->close();
        return !Zolvane::Tutorial::Tutorial::Running().empty();
    });
    EXPECT_FALSE(dialog());
    EXPECT_EQ(queue().currentStep().step, "mainQueueTutorials");
}

TEST_F(QueueJourney, TheObserversConvertItemsAndDoNotInsistOnARefusal) {
    server.setDefinition("item_conversion_groups", 14000, {{"client_trigger", 1}});
    begin({.player = "settled"});
    arrive();
    run(2);
    server.forgetCommands();
    auto find = [&](int32_t amount) {
        server.setRow(me(), "crafting_items", "1", {{"type", 1}, {"amount", amount}});
        send("EmptyRequest");
        run(4);
    };
    server.refuseNext("ItemConversionsRunGroup");
    find(1);
    EXPECT_EQ(server.commands("ItemConversionsRunGroup").size(), 1u);
    int64_t before = storedAmount(27);
    find(3);
    EXPECT_EQ(storedAmount(27), before + 90);
    look("converted");
    EXPECT_TRUE(Context::Get<MainObservers>()->isIdle());
}

TEST_F(QueueJourney, LevelsAreCelebratedPaidOnceAndBringTheirLooks) {
    begin({.rows = R"({"users": {"": {"level": 4, "vip_level": 1, "vip_until": 1800000000}},
                       "currencies": {"2": {"type": 2, "amount": 1900}},
                       "launch_rewards": {"21400": {"id": 21400, "claimed": 1}},
                       "roll_calls": {"11000": {"type": 11000, "last_seen_time": 1799920700},
                                      "21402": {"type": 21402, "seen_total": 1},
                                      "14000": {"type": 14000, "last_seen_time": 1799920700}}})",
           .popUps = true,
           .dailyGift = false});
    waitFor([&] { return dialog<ModalLevelUpV2>(); });
    look("level 6", 2.2);
    EXPECT_EQ(textAt("modalLevelUp/level"), "6");
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    look("reward", 2.2);
    EXPECT_TRUE(shows("+44")) << "a patron's gift grows by more";
    tapText("button_collect");
    EXPECT_EQ(Scene::current().find("claimGroup/claim")->get<Selectable>()->state(), Selectable::State::Normal)
        << "it leaves in its colours";
    robot.run(0.4);
    EXPECT_EQ(textAt("strip/powerUps/body/amount") + textAt("strip/tokens/body/amount"), "302,500")
        << "the purse comes down without what is yet to fly";
    film("claimed", 3.2, 3);
    EXPECT_EQ(storedAmount(27), 2500 + 400 + 450);
    EXPECT_EQ(storedAmount(2), 1900 - 840 - 1000);

    // Notices come first; the looks wait for the end of the queue.
    while (waitFor([&] { return dialog() && !dialog<ModalLevelUpV2>(); }) && !dialog<ModalUnlockedCollections>())
        dialog()->close();
    look("dauber", 2);
    EXPECT_TRUE(shows(StringLocalized("look_for_level", {6}).value()));
    tapText("button_use");
    look("worn");
    EXPECT_EQ(Customizations::getCustomization(1)->id(), 3);
    tap("tile");
    look("about it");
    tap("panel/next");
    look("another one");
    tap("panel/close");
    tapText("button_continue");
    EXPECT_TRUE(waitFor([&] { return shows("title_new_balls"); }, 0.7)) << "a toast would come in between";
    look("balls", 2);
    back();

    restart(minute);
    arrive();
    run(1);
    EXPECT_FALSE(dialog());
    EXPECT_EQ(server.commands("LevelUp2").size(), 1u);
}

TEST_F(QueueJourney, ALookThatWasWonElsewhereIsStillAnnounced) {
    begin({.rows = R"({"customizations": {"102": {"type": 102, "unlocked": 1}, "103": {"type": 103, "unlocked": 1}}})",
           .popUps = true});
    waitFor([&] { return dialog<ModalUnlockedCollections>(); });
    robot.tapAt(Reach::objectsAt("looks/tray/lookItem(Clone)/tile")[0]->worldRect().centre());
    EXPECT_TRUE(dialog<ModalUnlockedCollections>()) << "that was meant for the book below, and no frame is seen yet";
    auto& observers = *Context::Get<MainObservers>();
    observers.pause();
    observers.unpause();
    look("frames", 2);
    EXPECT_EQ(MonoModal::OpenModals().size(), 1u) << "a pause in between opens no second one";
    EXPECT_EQ(stored("customizations", "103")["seen_unlocked"], Value(1));
}

// However often he returns to the lobby in it.
TEST_F(QueueJourney, AVisitHasRoomForTwoPopUpsAndOneOffer) {
    using enum PopUpKind;
    begin({.popUps = true});
    arrive();
    std::string shown;
    auto turn = [&](PopUpKind kind, const char* name, bool opens) {
        auto show = [&](const Action& next) {
            shown += name;
            if (opens) ModalMessage::Make(StringLocalized("okay"));
            next();
        };
        queue().popUp(kind, show, [&] { shown += "."; });
        MonoModal::CloseAll();
    };
    turn(Offer, "nothing", false);
    turn(Offer, "sale", true);
    turn(Offer, "another sale", true);
    Helpers::reloadContext();
    run(1);
    arrive();
    turn(Offer, "another sale", true);
    turn(Notice, "news", true);
    turn(Notice, "more news", true);
    EXPECT_EQ(shown, "nothing.sale...news..");
    pass(5 * hour);
    run(3);
    arrive();
    turn(Notice, "news of the next visit", true);
    EXPECT_EQ(shown, "nothing.sale...news..news of the next visit.");
}

TEST_F(QueueJourney, WhoOpensSomethingHimselfIsNotDisturbedInIt) {
    begin({.popUps = true});
    arrive();
    tap("dailySpin");
    bool shown = false;
    auto show = [&](const Action& next) {
        shown = true;
        next();
    };
    queue().popUp(PopUpKind::Notice, show, [] {});
    server.setRow(me(), "customizations", "103", {{"type", 103}, {"unlocked", 1}});
    ServerBase::GetMe();
    run(3);
    EXPECT_FALSE(shown);
    EXPECT_FALSE(dialog<ModalUnlockedCollections>());
    back();
    EXPECT_TRUE(waitFor([&] { return shown; }));
    EXPECT_TRUE(waitFor([&] { return dialog<ModalUnlockedCollections>(); }));
}

TEST_F(QueueJourney, APopUpWhoseReplyComesLateWaitsForWhatHeHasOpenedMeanwhile) {
    openBeforeAPopUp("knobs/shop");
    run(12);
    EXPECT_EQ(MonoModal::OpenModals().size(), 1u) << "nothing lies over the shop";
    back();
    EXPECT_TRUE(waitFor([&] { return dialog<ModalDailyReward>(); }));
    look("the gift comes afterwards", 2);
    dialog()->close();
    run(3);
    EXPECT_FALSE(dialog<ModalDailyReward>()) << "once";
}

TEST_F(QueueJourney, APopUpWhoseReplyComesLateWaitsForTheGameThatIsOnItsWay) {
    for (auto& [command, rows] : {std::pair{"RollCall", "{}"}, {"DailyTournamentPayTier", contestWon}}) {
        openBeforeAPopUp("openMenu", command, {.player = "settled", .rows = rows});
        server.delayNextReply("MiniGameStart", 4);
        tap("bonusGames");
        EXPECT_TRUE(waitFor([&] { return dialog(); }, 20));
        EXPECT_TRUE(dialog<MonoMinigame>()) << command;
        run(3);
        EXPECT_EQ(MonoModal::OpenModals().size(), 1u) << command;
        tap("content/close");
        tapText("button_leave");
        waitFor([&] { return dialog() && !dialog<MonoMinigame>(); });
    }
}

TEST_F(QueueJourney, WhoWantsToPlayNeedNotWaitForWhatTheLobbyAsksOnASlowLine) {
    const char *button = "playPlace/play", *bookInTheMiddle = "bookshelf/row/touchLayer";
    for (const char* way : {button, bookInTheMiddle}) {
        openBeforeAPopUp(way);
        auto plays = [&] { return dialog<ModalProgressionPreGame>() || (robot.tap(way, 0.1), false); };
        EXPECT_TRUE(waitFor(plays, 4)) << way;
        look("his cards", 10);
        back();
        EXPECT_TRUE(waitFor([&] { return dialog<ModalDailyReward>(); })) << way;
    }
}

TEST_F(QueueJourney, NorWhoWantsHisTea) {
    openBeforeAPopUp("teaTray/tray");
    EXPECT_TRUE(waitFor([&] { return dialog<ModalItemsReceived>(); }, 5));
}

TEST_F(QueueJourney, HisTeaAndWhatAFilmBringsComeBeforeAPopUp) {
    constexpr const char* emptyTray = R"({"personal": {"": {"club_unlocked": 0}}, "currencies": {"27": {"amount": 0}},
        "login_reward_groups_2": {"20": {"id": 20, "type_id": 20, "end_time": -1, "next_claim_time": 1799930000}}})";
    for (auto& [button, command, popUp, rows, gift] :
         {std::tuple{"teaTray/tray", "LoginRewardsGroupClaim2", "RollCall", "{}", true},
          {"tray/StateNotReady/watchAd", "VideoAdsWatched", "ClubUnlocked", emptyTray, false}}) {
        server.delayNextReply(command, 12);
        openBeforeAPopUp(button, popUp, {.player = "settled", .rows = rows, .dailyGift = gift});
        auto poppedUp = [&] { return dialog<ModalDailyReward>() || dialog<ModalClubUnlocked>(); };
        waitFor([&] { return dialog<ModalItemsReceived>() || poppedUp(); }, 30);
        EXPECT_FALSE(poppedUp()) << button;
    }
}

TEST_F(QueueJourney, APopUpWhoseReplyComesLateWaitsForTheChatTheEventsAndTheMenu) {
    struct Late {
        const char *command, *rows = "{}";
        bool gift = false;
    };
    for (auto& [command, rows, gift] : {
             Late{"RollCall", "{}", true},
             {"ClubUnlocked", R"({"personal": {"": {"club_unlocked": 0}}})"},
             {"DailyTournamentPayTier", contestWon},
             {"LevelUp2", R"({"currencies": {"2": {"type": 2, "amount": 9000}}})"},
             {"SalePackagesRecover", R"({"iaps": {"12011": {"type": 12011, "buys": 1, "uses": 0}}})"},
             {"SeasonRewardsClaim", leftBehind},
         }) {
        JourneyStart who{.player = "settled", .rows = rows, .dailyGift = gift};
        openBeforeAPopUp("knobs/chat", command, who);
        run(12);
        EXPECT_TRUE(SharedChatClient::Singleton()->isVisible()) << command;
        tap("chatPanel/panel/close");
        EXPECT_TRUE(waitFor([&] { return dialog(); })) << command;

        for (const char* other : {"events/items", "knobs/openMenu"}) {
            openBeforeAPopUp(other, command, who);
            run(12);
            EXPECT_FALSE(dialog()) << command << " over " << other;
            back();
            EXPECT_TRUE(waitFor([&] { return dialog(); })) << command << " after " << other;
        }
    }
}

TEST_F(QueueJourney, OnASlowLineHeNeedNotWaitForWhatTheGameAsksByItself) {
    const std::pair<const char*, std::function<void()>> moments[] = {
        {"WebstoreCheckForPurchase", [] { AppEvents::current().onFocus(true); }},
        {"CurrencySync", [&] { pass(10 * minute); }},
        {"ClubCollection", [] { Helpers::reloadContext(); }},
        {"EmptyRequest", [&] { pass(10 * minute); }},
        {"PuzzlesMultiConvert", [&] { win(15, 3); }},
        {"Heartbeat", [] {}},
        {"LoginRewardsGroupSync", [&] { pass(2 * minute), Helpers::reloadContext(); }},
        {"DailyTournamentInfo", [&] { tap("knobs/dailyContest"), back(); }},
        {"TournamentsInfo", [&] { MonoModal::Make("modal_league"), run(1), back(); }},
        {"PELeaderboardsTop", [&] { MonoModal::Make("modal_tournament_rewards"), run(1), back(); }},
        {"DailySpinBegin", [&] { tap("dailySpin"), run(1), back(); }},
        {"PlayerConversionClaim",
         [&] {
             server.setRow(me(), "stats", "games_completed", {{"name", "games_completed"}, {"c", 1000}});
             send("EmptyRequest");
         }},
        {"FacebookGiftsSync",
         [&] {
             server.setDelay(0);
             openSettings(), connectAccount(), run(20), pass(2 * minute), run(5);
             server.forgetCommands(), server.setDelay(4);
             Helpers::reloadContext();
         }},
        {"LiveOpsSetupShop", [&] { pass(day), run(1); }},
        {"TournamentsJoin", [&] { send("AlliancesLeave"), send("AlliancesJoin", {{"allianceId", 9007}}); }},
        {"LogVendorId", [&] { server.delayNextReply("LogVendorId", 10), restartAndStay(); }},
    };
    for (auto& [command, begins] : moments) {
        server.setDelay(0);
        begin({.player = "settled", .profile = "phone-android"});
        arrive();
        win(27, 100);
        server.setDelay(4);
        server.forgetCommands();
        begins();
        waitFor([&] { return !server.commands(command).empty(); }, 40);
        waitFor([&] { return robot.tap("teaTray/tray", 0.1); });
        EXPECT_TRUE(waitFor([&] { return dialog<ModalItemsReceived>(); }, 5)) << command;
    }
}

TEST_F(QueueJourney, AGiftThatHeTakesHimselfMeanwhileDoesNotPopUp) {
    openBeforeAPopUp("dailyGift");
    tapText("button_collect");
    waitFor([&] { return !dialog<ModalDailyReward>(); }, 30);
    run(3);
    EXPECT_FALSE(dialog<ModalDailyReward>());
}

TEST_F(QueueJourney, WhoeverWakesTheGameAfterHoursArrivesAnewAsSoonAsHeIsFree) {
    begin({.player = "settled", .popUps = true, .dailyGift = false});
    waitFor([] { return MonoModal::CloseAll(), queue().completed(); });
    server.setRow(me(), "unclaimed_rewards", "1", {{"type", 1}, {"payout", R"([{"type": "cell", "rowSet": "currencies",
        "rowKey": "27", "column": "amount", "operator": "+=", "target": 500}])"}});
    pass(hour);
    run(5);
    EXPECT_FALSE(dialog());
    tap("knobs/shop");
    size_t news = ModalNews::PopulateNewsDictionary().size();
    pass(8 * day);
    run(5);
    EXPECT_FALSE(dialog<ModalItemsReceived>()) << "he looks at something";
    back();
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    look("what he is owed", 2);
    EXPECT_GT(stored("mission_groups", "1")["last_reset_time"].number(), ServerTime::Now() - day)
        << "he has the new day's missions";
    EXPECT_EQ(ModalNews::PopulateNewsDictionary().size(), news) << "one is over, and one has come";
}

TEST_F(QueueJourney, TheNewVisitDoesNotTakeTheLobbyFromUnderHisFinger) {
    begin("settled");
    arrive();
    pass(9 * hour);
    run(0.5);
    robot.drag("knobs/shop", {}, 0.7);  // a slow tap
    EXPECT_TRUE(waitFor([&] { return dialog<ModalProgressionShop>(); }));
}

TEST_F(QueueJourney, NorPlay) {
    begin("settled");
    arrive();
    Ref<Context> lobby = Game::Context();
    pass(9 * hour);
    waitFor([&] { return !lobby; });
    robot.tap("playPlace/play", 0);
    EXPECT_TRUE(waitFor([&] { return dialog<ModalProgressionPreGame>(); }));
}

TEST_F(QueueJourney, NorTheMenuFromWhichHeChooses) {
    begin("settled");
    arrive();
    pass(9 * hour);
    Ref<Context> lobby = Game::Context();
    tap("knobs/openMenu");
    run(3);
    EXPECT_TRUE(lobby);
    tap("tiles/news");
    EXPECT_TRUE(waitFor([&] { return dialog<ModalNews>(); }));
    back();
    EXPECT_TRUE(waitFor([&] { return !lobby; })) << "now he is free";
}

TEST_F(QueueJourney, ALobbyThatLayOpenAllNightBeginsTheDayWithTheFirstTap) {
    begin({.player = "settled", .popUps = true});
    waitFor([] { return MonoModal::CloseAll(), queue().completed(); });
    run(1);
    Clock::current().advance(9 * hour);  // without a pause
    run(3);
    EXPECT_FALSE(dialog());
    tap("knobs/shop");
    run(3);
    back();
    EXPECT_TRUE(waitFor([&] { return dialog<ModalDailyReward>(); }));
}

TEST_F(QueueJourney, TheDailyGiftPopsUpInTheNewVisitNotInTheOneThatSleepHasEnded) {
    begin({.player = "settled", .popUps = true});
    for (double moment : {0.0, 0.3, 0.6, 0.9}) {  // of the second after which the old lobby looks for a gift
        waitFor([] { return MonoModal::CloseAll(), queue().completed(); });
        send("LoginRewardsGroupClaim2", {{"row_id", 8}});
        run(3 + moment);
        server.delayNextReply("RollCall", 2);
        pass(day);
        EXPECT_TRUE(waitFor([&] { return dialog<ModalDailyReward>(); }, 15)) << moment;
    }
}

TEST_F(QueueJourney, WhoLeavesTheLobbyWhileItWaitsForAReplyFindsInTheNextWhatWasToCome) {
    auto leaveDuring = [&](const char* command, const char* rows, bool gift = false) {
        server.delayNextReply(command, 1);
        server.forgetCommands();
        begin({.player = "settled", .rows = rows, .popUps = true, .dailyGift = gift, .waits = false});
        waitFor([&] { return robot.tap("choices/guest", 0.1) || !server.commands(command).empty(); }, 30);
        waitFor([&] { return !server.commands(command).empty(); }, 30);
        Helpers::leave();
    };
    auto comesAfterItsNews = [&](auto hasCome) {
        return waitFor([&] {
            if (dialog() && !hasCome()) dialog()->close();
            return hasCome() != nullptr;
        });
    };
    leaveDuring("RollCall", "{}", true);
    EXPECT_TRUE(waitFor([&] { return dialog<ModalDailyReward>(); })) << "which the server has counted as seen";
    leaveDuring("WebstoreCheckForPurchase", R"({"crafting_recipes": {"5300": {"progress": 1000}}})");
    EXPECT_TRUE(waitFor([&] { return dialog<ModalItemsReceived>(); })) << "for a finished chapter";
    for (auto [command, rows] : {std::pair{"DailyTournamentPayTier", contestWon}, {"SeasonRewardsClaim", leftBehind}}) {
        leaveDuring(command, rows);
        EXPECT_TRUE(comesAfterItsNews([&] { return dialog<ModalItemsReceived>(); })) << command;
    }
    leaveDuring("ClubUnlocked", R"({"personal": {"": {"club_unlocked": 0}}})");
    EXPECT_TRUE(comesAfterItsNews([&] { return dialog<ModalClubUnlocked>(); }));
}

TEST_F(QueueJourney, TheBookOpensForWhoHadLeftTheShelfBeforeItWasReady) {
    begin("settled");
    restart(hour);
    arrive();
    ModalDailySpinV2::MakeProgression();
    run(2);
    back();
    EXPECT_TRUE(waitFor([&] { return shows(StringLocalized("story_chapter_of", {2, ""}).value()); }));
}

TEST_F(QueueJourney, TheObserversWaitForTheLastPauseAndDoNotRepeatWhatWasRefused) {
    begin("settled");
    arrive();
    auto& observers = *Context::Get<MainObservers>();
    auto asked = [&] { return server.commands("DailyTournamentScoring").size(); };
    int64_t pointsWhenResumed = -1;
    observers.pause();
    observers.pause();
    win(11, 300);
    observers.unpause([&] { pointsWhenResumed = storedAmount(11); });
    run(1);
    EXPECT_EQ(asked(), 0u);
    observers.unpause();
    run(1);
    EXPECT_EQ(pointsWhenResumed, 0);

    server.refuseNext("DailyTournamentScoring");
    win(11, 300);
    run(5);
    EXPECT_EQ(asked(), 2u);
    win(11, 310);
    run(1);
    EXPECT_EQ(storedAmount(11), 0);
}

TEST_F(QueueJourney, AGameThatEndsInAPauseDoesNotGoOnWithTheLobby) {
    begin();
    arrive();
    static const PerWorld<std::unique_ptr<LobbyPause>> purchase;
    *purchase = std::make_unique<LobbyPause>();
    int wentOn = 0;
    Context::Get<ContextObservers>()->onObserversComplete.add([&] { ++wentOn; });
    restart(minute);
    EXPECT_EQ(wentOn, 0);
}

TEST_F(QueueJourney, ASaleThatNeverArrivedIsAskedForThreeTimesAVisit) {
    begin("settled");
    server.setRow(me(), "iaps", "12011", {{"type", 12011}, {"buys", 1}, {"uses", 0}});
    for (int refusal = 0; refusal < 3; ++refusal) server.refuseNext("SalePackagesRecover");
    restart(minute);
    arrive();
    EXPECT_EQ(server.commands("SalePackagesRecover").size(), 3u);

    restart(minute);
    waitFor([&] { return shows("missing_sales_packages"); });
    tapText("okay");
    tapText("button_collect");
    arrive();
    EXPECT_EQ(storedAmount(27), 12'400 + 12'000);
}

TEST_F(QueueJourney, TheLinkThatOpenedTheGameIsFollowedOnce) {
    begin({.profile = "phone-android", .prepare = [] {
               ScriptedOutside::current()->setFact("push", "launch",
                                                   Map{{"data", Map{{"uri", "marigale://bonusCode/MARIGOLD"}}}});
           }});
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    tapText("button_collect");
    arrive();
    for (bool focused : {false, true}) AppEvents::current().onFocus(focused);
    run(2);
    EXPECT_EQ(server.commands("BonusCode").size(), 1u);
}

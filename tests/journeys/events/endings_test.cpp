#include "data/types/type_select.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/decorating/boxes/modal_supply_box_open.hpp"
#include "features/decorating/dialog/modal_vovudi_vevov.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/passes/bingopass/modal_bingo_pass_v2.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "lobby/postgame/queue/post_game_queue.hpp"
#include "lobby/postgame/steps/progress_steps.hpp"
#include "net/pipeline/server_time.hpp"
#include "server/definitions/schedule.hpp"
#include "tests/journeys/support/buying_journey.hpp"

// What hangs on an event, a season or a week is used just before its end, at it and after it.
namespace {
class EndingsJourney : public BuyingJourney {
protected:
    static constexpr int32_t events = 2, storyPass = 6, rooms = 7, supplySwap = 10;  // threads of the calendar

    // Begins so many seconds before what runs on that thread of the calendar ends.
    void beginBeforeTheEnd(int32_t thread, double seconds, const char* player = "settled") {
        Value turn;
        server.inside([&](PracticeGame& game) {
            turn = Timetable::current(game.definitions(), thread, static_cast<int64_t>(now()));
        });
        _end = turn["end_time"].number();
        pass(_end - now() - seconds);
        begin(player);
    }
    // The free reward of its first step can be claimed.
    void beginAtAStepOfTheStoryPass(double seconds) {
        beginBeforeTheEnd(storyPass, seconds);
        server.setRow(me(), "currencies", "201", {{"type", 201}, {"amount", 60}});
        server.setRow(me(), "scheduler_data", std::to_string(LiveOps::FindItemByThread(storyPass)->id()),
                      {{"has_seen", 1}, {"has_reset", 1}});
        send("EmptyRequest");
        tap("missionsButton");
        tap("rewardsTab");
    }
    void waitForTheLastSecond() {
        waitFor([&] { return ServerTime::NowAccurate() >= _end - 1; }, 120);
    }
    void passTheEnd() {
        waitFor([&] { return ServerTime::Now() > _end + 1; }, 120);
        run(1);
    }

private:
    double _end = 0;
};
}  // namespace

// Each row of "prefabs" whose data names an entry of the calendar is one case.
TEST_F(EndingsJourney, DialogsCloseWithWhatTheyBelongToAndThePlayerIsToldOnce) {
    for (auto [thread, cases, told] :
         {std::tuple{events, 4, false}, {storyPass, 5, true}, {rooms, 7, true}, {supplySwap, 1, true}}) {
        SCOPED_TRACE("thread " + std::to_string(thread));
        beginBeforeTheEnd(thread, 20);
        std::vector<DialogSample::Opener> samples = DialogSample::openers();
        int opened = 0;
        for (TypeRow& row : TypeSelect::Select("prefabs")) {
            std::optional<Map> data = row.hasColumn("data") ? row.getJsonDictionary("data") : std::nullopt;
            LiveOperation* operation = data ? LiveOps::FindItemByData(*data) : nullptr;
            if (!operation || !operation->active() || operation->thread()->id() != thread) continue;
            if (!row.getString("path").view().starts_with("modal/")) continue;
            auto sample = std::ranges::find(samples, row.getString("key"), &DialogSample::Opener::name);
            sample == samples.end() ? MonoModal::Make(row.getString("key")) : sample->open();
            ++opened;
        }
        EXPECT_GE(opened, cases);
        passTheEnd();
        EXPECT_EQ(MonoModal::OpenModals().size(), 1u);
        EXPECT_EQ(dialog<ModalMessage>() != nullptr, told) << "the dialog of an event says it itself, and stays";
        look("after the end");
    }
}

TEST_F(EndingsJourney, APassWhosePaymentComesAfterTheSeasonIsPaidForInTokens) {
    beginBeforeTheEnd(storyPass, 25);
    MonoModal::Make("modal_bingo_pass_shop_premium_v2");
    tap("passOffer/panel/buy");
    passTheEnd();
    look("the sheet is still open");
    tapText("practice_purchase_buy");
    claim();
    look("told");
    EXPECT_EQ(storedAmount(tokens), purse + 30'000 + vipThanks);
    EXPECT_EQ(stored("currencies", "201")["pass"].integer(), 0);
}

TEST_F(EndingsJourney, WhatIsClaimedInTheLastSecondOfASeasonIsPaidAndShown) {
    beginBeforeTheEnd(rooms, 40);
    server.setRow(me(), "currencies", "202", {{"type", 202}, {"amount", 60}});
    server.setRow(me(), "scheduler_data", std::to_string(LiveOps::FindItemByThread(rooms)->id()), {{"has_seen", 1}});
    send("EmptyRequest");
    tap("rooms/enter");
    tap("salonButton");
    run(2);
    waitForTheLastSecond();
    server.delayNextPost("RewardMilestonesClaim", 2.5);
    tap("free/StateReady/claim");
    passTheEnd();
    EXPECT_TRUE(waitFor([&] { return dialog<ModalSupplyBoxOpen>(); }));
    look("what was in it", 5);
}

TEST_F(EndingsJourney, AClaimThatIsPaidAfterTheEndOffersNoPassForTheSeasonThatIsOver) {
    beginAtAStepOfTheStoryPass(40);
    run(1);
    waitForTheLastSecond();
    server.delayNextPost("RewardMilestonesClaim", 3);
    tap("step-1/free");
    passTheEnd();
    EXPECT_TRUE(waitFor([&] { return dialog<ModalItemsReceived>(); }));
    look("paid", 2);
    EXPECT_FALSE(shows("pass_promo"));
}

TEST_F(EndingsJourney, WhatCannotBeClaimedBeforeTheEndForWantOfAConnectionIsHandedOverAfterIt) {
    beginAtAStepOfTheStoryPass(40);
    run(1);
    waitForTheLastSecond();
    cutConnection();
    tap("step-1/free");
    pass(hour + minute);  // for so long nobody is in time
    restoreConnection();
    EXPECT_TRUE(waitFor([&] { return shows("season_left_behind"); }));
    look("left behind", 2);
    EXPECT_EQ(storedAmount(tokens), purse + 300);
}

TEST_F(EndingsJourney, WhatARoundFindsIsForTheEventInWhichItBegan) {
    beginBeforeTheEnd(events, 60);
    int32_t event = LiveOps::FindItemByThread(events)->firstTypeId();
    MonoModal::Make("pregame_event_" + std::to_string(event));
    tapText("okay");
    tapLight(2);
    playUntil([&] { return postGame() != nullptr; });
    EXPECT_EQ(stored("currencies", "25")["event"], Value(event));
    EXPECT_GE(stored("currencies", "25")["amount"].number(), 12);
    bool offered = false;
    auto isHome = [&] {
        offered |= shows("button_play_again");
        return tapAnyText({"button_skip", "button_continue"}), !postGame();
    };
    waitFor(isHome, 60);
    EXPECT_FALSE(offered) << "there is no next round in it";
    waitForLobby();
    run(2);
    EXPECT_NE(stored("currencies", "25")["event"], Value(event));
    EXPECT_EQ(stored("currencies", "25")["amount"].number(), 0);
    EXPECT_FALSE(server.rows(me(), "unclaimed_rewards").empty()) << "what they have reached is handed over";
}

TEST_F(EndingsJourney, WhatAStoryHasFoundIsTheEventsInWhichTheRoundBegan) {
    beginBeforeTheEnd(events, 40);
    Text picture = LiveOps::FindItemByThread(events)->collectableIcon();
    playStory({.story = 3, .light = 2});
    passTheEnd();
    playUntil([&] { return postGame() != nullptr; });
    auto found = [](PostGameStep* step) { return dynamic_cast<PostGameStepEventFinds*>(step); };
    auto finds = std::ranges::find_if(postGame()->listed(), found);
    ASSERT_NE(finds, postGame()->listed().end());
    EXPECT_EQ((*finds)->news().front().picture, picture);
}

TEST_F(EndingsJourney, WhatACutOffRoundHasFoundIsNotForTheNextEventEither) {
    beginBeforeTheEnd(events, 60);
    MonoModal::Make("pregame_event_" + std::to_string(LiveOps::FindItemByThread(events)->firstTypeId()));
    tapText("okay");
    tapLight(2);
    waitForPlay();
    playBalls(14);
    restart(hour);
    waitFor([&] { return !server.commands("BingoGameReimburse").empty(); });
    run(1);
    EXPECT_EQ(stored("currencies", "25")["amount"].number(), 0);
    EXPECT_FALSE(server.rows(me(), "unclaimed_rewards").empty()) << "four finds reach the first reward";
    EXPECT_GE(stored("stats", "total_event_items")["c"].number(), 4) << "missions count them all the same";
}

TEST_F(EndingsJourney, NothingEndsForGoodByADeviceWhoseClockIsAheadForAMoment) {
    begin("settled");
    tap("teaTray/tray");
    run(3);
    auto running = [] {
        std::set<std::string> ids;
        for (auto& [id, operation] : LiveOps::ActiveItems())
            if (!operation->ended()) ids.insert(id.string());
        return ids;
    };
    std::set<std::string> before = running();
    cutConnection();
    ServerTime::set(ServerTime::Now() + 60 * static_cast<int64_t>(day));
    waitFor([&] { return shows("button_collect") && running().empty(); });
    restoreConnection();
    send("EmptyRequest");  // whose reply puts it right
    run(2);
    EXPECT_EQ(running(), before);
    EXPECT_FALSE(shows("button_collect"));
    look("goes on");
    tap("missionsButton");
    waitFor([&] { return dialog(); });
    MonoModal::CloseAll();
    tap("rooms/enter");
    waitFor([&] { return ModalVovudiVevov::Open(); });
    look("rooms are open");
}

TEST_F(EndingsJourney, WhatThePassWouldAddToARewardGoesWithItsSeason) {
    beginAtAStepOfTheStoryPass(60);
    tap("step-1/free");
    waitFor([&] { return dialog<ModalItemsReceived>() && shows("pass_promo"); });
    look("with the pass", 2);
    passTheEnd();
    EXPECT_FALSE(shows("pass_promo"));
    tapText("okay");
    look("without", 2);
    EXPECT_TRUE(dialog<ModalItemsReceived>()) << "what he has won is still handed over";
}

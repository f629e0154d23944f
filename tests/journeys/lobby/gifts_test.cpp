#include "base/text/format.hpp"
#include "common/rules/payouts.hpp"
#include "engine/scene/scene.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/gifts/daily/modal_daily_reward.hpp"
#include "features/social/chat/shared_chat_client.hpp"
#include "framework/links/run_parameters.hpp"
#include "framework/screens/context.hpp"
#include "lobby/queue/main_queue.hpp"
#include "net/commands/connection.hpp"
#include "sync/rewards/login_reward_groups.hpp"
#include "tests/journeys/support/journey.hpp"
#include "tests/journeys/support/sight.hpp"

class GiftsJourney : public Journey {
protected:
    static constexpr int64_t giftOfLevel12 = 640, ofTheWeek = 100, ofItsSecondDay = 120;

    void collect() {
        tap("panel/StateAvailable/collect");
        waitFor([&] { return !dialog<ModalDailyReward>(); });
    }
    // In the chat, while the next day's gift comes due.
    void writeOverMidnight() {
        pass(11 * hour);
        begin({.player = "settled", .popUps = true});
        collect();
        for (int visit = 0; visit < 2; ++visit) {
            restart();
            waitFor([] { return MonoModal::CloseAll(), Context::Get<MainQueue>()->completed(); });
        }
        pass(3 * hour - 2 * minute);
        tap("knobs/chat");
        run(3 * minute);
    }
};

TEST_F(GiftsJourney, TheDailyGiftAndTheVisitingWeekOnTwoDays) {
    begin({.player = "settled", .popUps = true});
    int64_t tokens = storedAmount(27);
    waitFor([&] { return dialog<ModalDailyReward>(); });
    robot.run(0.3);
    EXPECT_EQ(Scene::current().find("bird/mascot")->scale().x, 0) << "it would hang in the air: its page is on its way";
    robot.run(0.3);
    auto* collect = Scene::current().find("panel/StateAvailable/collect")->get<Selectable>();
    EXPECT_EQ(collect->state(), Selectable::State::Normal) << "it comes in its colours";
    EXPECT_TRUE(collect->answers()) << "it has come, and he knows it from yesterday";
    look("due", 1.5);
    EXPECT_TRUE(LoginRewardGroups::IsModalOpen());
    EXPECT_EQ(textAt("total/sum") + textAt("baseRow/number") + textAt("levelRow/number"), "640420+220");
    EXPECT_THAT(textAt("week/cloth/timeLeft"), testing::HasSubstr("13h")) << "on Tuesday a new one begins";
    EXPECT_EQ(textAt("week/cloth/second/day5/number"), "5");
    EXPECT_NE(textAt("week/cloth/second/day6/number"), "6") << "nobody can come six times until then";
    back();
    server.loseNextReply("LoginRewardsGroupClaim2");
    tap("panel/StateAvailable/collect");
    waitFor([&] { return storedAmount(27) == tokens + giftOfLevel12 + ofTheWeek; }, 30);
    film("collecting", 2.4, 4);
    EXPECT_EQ(textAt("purse/body/amount"), Sight::withoutMarkup(Format::grouped(13'140)));
    waitFor([&] { return !dialog<ModalDailyReward>(); });
    EXPECT_FALSE(LoginRewardGroups::IsModalOpen());

    restart(day);
    waitFor([&] { return dialog<ModalDailyReward>(); });
    look("second day", 1.5);
    for (int answer = 0; answer < 2; ++answer) server.delayNextReply("LoginRewardsGroupClaim2", 4);
    tap("panel/StateAvailable/collect");
    run(1);
    EXPECT_FALSE(Scene::current().find("panel/close")->get<Button>()->answers()) << "and looks so";
    bool isStamped = false;
    waitFor([&] {
        isStamped = isStamped || shows("gift_visit_done");
        auto* gift = dialog<ModalDailyReward>();
        if (gift) gift->tapCloseButton();  // he is impatient
        return !gift;
    });
    EXPECT_TRUE(isStamped) << "before the dialog goes, however slow the line is";
    EXPECT_EQ(storedAmount(27), tokens + 2 * giftOfLevel12 + ofTheWeek + ofItsSecondDay);
}

TEST_F(GiftsJourney, WhoLeavesWhileHisGiftFliesLeavesNothingInTheAir) {
    begin("settled");
    tap("dailyGift");
    tap("panel/StateAvailable/collect");
    ASSERT_TRUE(waitFor([] { return Scene::current().find("art"); }));
    EXPECT_TRUE(Scene::current().find("art")->getAbove<ModalDailyReward>()) << "or it flies over Otto's wheel";
    run(0.9);
    look("in the air", 0);
    back();
    waitFor([&] { return !dialog(); });
    run(2);
    EXPECT_FALSE(Scene::current().find("art"));
}

TEST_F(GiftsJourney, ARefusedGiftStaysInItsChestAndACollectedOneCountsDown) {
    begin("settled");
    int64_t tokens = storedAmount(27);
    look("lobby", 2);
    tap("dailyGift");
    for (int claim = 0; claim < 2; ++claim) server.refuseNext("LoginRewardsGroupClaim2");
    tap("panel/StateAvailable/collect");
    dismiss();
    EXPECT_EQ(textAt("purse/body/amount"), Sight::withoutMarkup(Format::grouped(12'400)));

    // This time only the week's claim fails, and gets a button of its own.
    auto letWeekWait = [&](double seconds) {
        server.setRow(me(), "login_reward_groups_2", "30", {{"next_claim_time", now() + seconds}});
    };
    letWeekWait(hour);
    tap("panel/StateAvailable/collect");
    waitFor([&] { return !dialog(); });
    letWeekWait(-hour);
    send("EmptyRequest");
    look("lobby, waiting");
    tap("dailyGift");
    look("waiting", 1.5);
    EXPECT_TRUE(shows("13h 59m"));
    server.setRow(me(), "currencies", "27", {{"amount", storedAmount(27) + 5}});
    send("EmptyRequest");
    look("more tokens from elsewhere");
    server.setRow(me(), "currencies", "27", {{"amount", storedAmount(27) - 5}});
    tap("collectDay");
    look("stamped", 2);
    EXPECT_EQ(storedAmount(27), tokens + giftOfLevel12 + ofTheWeek);
    back();
    waitFor([&] { return !dialog(); });
}

TEST_F(GiftsJourney, AGiftThatHisOtherDeviceHasTakenCountsDownWithoutAnApology) {
    begin("settled");
    tap("dailyGift");
    server.setRow(me(), "login_reward_groups_2", "8", {{"next_claim_time", now() + hour}});
    tap("panel/StateAvailable/collect");
    look("taken elsewhere", 1.5);
    EXPECT_FALSE(shows("mission_claim_fail"));
}

TEST_F(GiftsJourney, ThePurseBesideTheGiftCountsWhatComesAlsoWhenAPresentWaitsBelow) {
    begin("settled");
    ModalItemsReceived::Make(Helpers::CreatePayoutZML("currencies", 14, "+=", 5));
    ModalDailyReward::Make();
    waitFor([&] { return dialog<ModalDailyReward>(); });
    server.setRow(me(), "currencies", "27", {{"amount", storedAmount(27) + 5}});
    send("EmptyRequest");
    run(3);
    EXPECT_EQ(textAt("purse/body/amount"), Sight::withoutMarkup(Format::grouped(12'405)));
}

TEST_F(GiftsJourney, AtMidnightTheGiftPopsUpOnce) {
    begin({.player = "settled", .popUps = true});
    collect();
    restart(minute);
    waitFor([] { return MonoModal::CloseAll(), Context::Get<MainQueue>()->completed(); });  // each visit has its news
    restart(minute);
    waitFor([] { return MonoModal::CloseAll(), Context::Get<MainQueue>()->completed(); });
    pass(14 * hour);
    waitFor([&] { return dialog<ModalDailyReward>(); });
    run(1.5);
    tap("panel/close");
    run(5);
    EXPECT_FALSE(dialog());
}

TEST_F(GiftsJourney, AtMidnightTheGiftWaitsForWhoWritesInTheChat) {
    writeOverMidnight();
    EXPECT_TRUE(SharedChatClient::Singleton()->isVisible());
    tap("chatPanel/panel/close");
    EXPECT_TRUE(waitFor([&] { return dialog<ModalDailyReward>(); }));
}

TEST_F(GiftsJourney, AGiftThatALinkBringsWhileHeWritesInTheChatDoesNotPopUpOnceMore) {
    writeOverMidnight();
    RunParameters::DeepLinkActivated("marigale://modalOpen/modal_daily_reward");
    waitFor([&] { return dialog<ModalDailyReward>(); });
    collect();
    run(5);
    EXPECT_FALSE(dialog());
}

TEST_F(GiftsJourney, AGiftThatIsTakenBeforeMidnightIsThatDaysHoweverLongItsWay) {
    pass(14 * hour - 15);
    begin("settled");
    tap("dailyGift");
    run(1);
    cutConnection();
    Server::EmptyRequest();  // what stands before it in the queue
    tap("panel/StateAvailable/collect");
    run(90);
    restoreConnection();
    int64_t tokens = storedAmount(27);
    tapText("button_try_again");
    EXPECT_TRUE(waitFor([&] { return storedAmount(27) == tokens + giftOfLevel12 + ofTheWeek; }));
    for (const char* gift : {"8", "30"})
        EXPECT_LE(stored("login_reward_groups_2", gift)["next_claim_time"].number(), now())
            << "the new day has its own";
}

TEST_F(GiftsJourney, TheTeaTrayFillsAgainAfterFourHours) {
    begin();
    int64_t tokens = storedAmount(27);
    look("first lobby", 2);
    tap("teaTray/tray");
    waitFor([&] { return dialog(); });
    waitFor([&] { return !dialog(); });
    tap("teaTray/tray");
    look("empty tray");
    EXPECT_EQ(textAt("timeLeft"), "3h 59m");
    EXPECT_EQ(storedAmount(27), tokens + 200);

    pass(4 * hour);
    waitFor([&] { return shows("button_collect"); });
    server.delayNextReply("LoginRewardsGroupClaim2", 5);
    tap("teaTray/tray");
    run(1);
    EXPECT_FALSE(Scene::current().find("teaTray/tray")->get<Button>()->answers());
    waitFor([&] { return dialog(); });
    look("served", 2);
    EXPECT_EQ(storedAmount(27), tokens + 400);

    constexpr const char* film = "teaTray/tray/StateNotReady/watchAd";
    server.setDelay(4);
    restart();  // the answers to what a lobby asks as it opens come during the film
    tap(film);
    waitFor([&] { return !server.commands("VideoAdsWatched").empty() && !dialog(); });
    run(1);
    ASSERT_TRUE(Scene::current().find(film));
    EXPECT_FALSE(Scene::current().find(film)->get<Button>()->answers());
    tapText("button_collect");
    EXPECT_EQ(storedAmount(27), tokens + 700);
}

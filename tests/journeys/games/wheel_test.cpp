#include "base/text/format.hpp"
#include "display/connection/modal_connection_error.hpp"
#include "display/info/modal_currency_info.hpp"
#include "engine/scene/scene.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/gifts/daily/modal_daily_reward.hpp"
#include "features/social/peer/shared_toast.hpp"
#include "features/store/popups/modal_free_spin_offer.hpp"
#include "features/store/stockup/modal_free_tokens.hpp"
#include "features/wheel/dialog/modal_daily_spin_v2.hpp"
#include "features/wheel/dialog/modal_drop_rates.hpp"
#include "features/wheel/dialog/modal_spin_ad.hpp"
#include "features/wheel/disc/chicklet_wheel_slice.hpp"
#include "features/wheel/disc/shared_wheel_v2.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "lobby/observers/main_observers.hpp"
#include "tests/journeys/support/journey.hpp"
#include "tests/journeys/support/sight.hpp"

class WheelJourney : public Journey {
protected:
    static constexpr int tokens = 27, golden = 23;
    static constexpr int free500 = 1, free1000 = 5, golden2Spins = 26, golden800 = 31, goldenJackpot = 90;

    // What the server has drawn for him next.
    void draw(int wheel, int prize) {
        server.setRow(me(), "_drawn_spins", std::to_string(wheel), {{"wheel", wheel}, {"prize", prize}});
    }
    void have(int spins) { server.setRow(me(), "currencies", "23", {{"type", golden}, {"amount", spins}}); }
    void open() {
        tap("dailySpin");
        waitFor([&] { return dialog<ModalDailySpinV2>(); });
    }
    bool shown(const char* state) { return dialog<ModalDailySpinV2>() && dialog()->stateName() == state; }
    void spin() { tap("hub/press"); }
    void paid(int64_t amount) {
        waitFor([&] { return storedAmount(tokens) == amount; }, 30);
    }
    // What stands under the pointer.
    double atTheTop() {
        for (ChickletWheelSlice* slice : dialog()->object().getAllBelow<ChickletWheelSlice>())
            if (std::abs(std::remainder(slice->object().worldRotation(), 360.f)) < 1) return slice->zml()->target();
        return 0;
    }
    void leave() {
        tap("close");
        waitFor([&] { return !dialog(); });
        EXPECT_FALSE(Context::Get<MainObservers>()->isPaused());
    }
};

TEST_F(WheelJourney, AFreeSpinAFilmAndGoldenSpinsByThemselves) {
    begin("settled");
    have(2);
    draw(1, free1000);
    draw(2, golden2Spins);
    int64_t had = storedAmount(tokens);
    server.setRow(me(), "currencies", "14", {{"amount", 65}});
    send("EmptyRequest");
    look("lobby");
    open();
    run(1);
    EXPECT_EQ(textAt("modalDailySpinV2Progression/wallet/tickets"), "65") << "also what came without a word";
    look("free wheel", 2);
    tap("chances");
    look("chances");
    back();

    server.loseNextReply("DailySpinPay");
    spin();
    film("turning and winning", 9, 12);
    paid(had + 1000);
    EXPECT_EQ(atTheTop(), 1000);
    waitFor([&] { return dialog<ModalSpinAd>(); }, 20);
    look("one more for a film");
    EXPECT_TRUE(shows("spin_extra_ad_golden")) << "where his spins are";
    draw(1, free500);
    tapText("button_watch_ad");
    waitFor([&] { return shown("StateFree"); }, 20);
    spin();
    paid(had + 1500);

    waitFor([&] { return shown("StatePremium"); }, 20);
    look("golden wheel", 2);
    tapText("spin_auto");
    run(3);
    look("turning by itself");
    waitFor([&] { return storedAmount(golden) == 0; }, 90);

    waitFor([&] { return shown("StatePremium") && !shows("spin_auto_stop"); }, 20);
    look("more spins are to be had", 1);
    EXPECT_TRUE(shows("spin_get_more"));
    spin();
    waitFor([&] { return dialog<ModalFreeSpinOffer>(); });
    look("no golden spin left");
    back();
    run(1);
    leave();
    look("lobby until tomorrow");
    EXPECT_TRUE(textAt("dailySpin/StateTime/time").starts_with("13h"));
    restart(day);
    EXPECT_EQ(textAt("dailySpin/StateReady/badge/count"), "1");
    EXPECT_GT(stored("_statistics", "premium_spins")["c"].integer(), 0);
}

TEST_F(WheelJourney, WhoLacksTokensInFrontOfTheWheelTurnsItOnce) {
    begin("settled");
    open();
    ModalFreeTokens::Make({}, [](ModalFreeTokens&) {});
    tap("modalFreeTokens/panel/wheel/take");
    waitFor([&] { return shown("StateFree"); });
    auto isWheel = [](auto& modal) { return dynamic_cast<ModalDailySpinV2*>(modal.get()) != nullptr; };
    EXPECT_EQ(std::ranges::count_if(MonoModal::OpenModals(), isWheel), 1);
}

TEST_F(WheelJourney, NothingIsLostOrPaidTwiceWhateverHappensBetween) {
    begin("settled");
    int64_t had = storedAmount(tokens);
    server.refuseNext("DailySpinBegin");
    tap("dailySpin");
    dismiss("game_error");
    waitFor([&] { return !dialog(); });
    look("refused");

    draw(1, free500);
    server.delayNextReply("DailySpinBegin", 3);
    open();
    look("waiting for the wheel");
    run(4);
    spin();
    run(2);
    back();
    EXPECT_TRUE(dialog<ModalDailySpinV2>()) << "it turns";
    restart();
    EXPECT_EQ(storedAmount(tokens), had);

    open();
    run(2);
    server.refuseNext("DailySpinPay");
    server.delayNextReply("DailySpinBegin", 3);
    spin();
    dismiss();
    EXPECT_TRUE(waitFor([] { return Scene::current().find("hub/StateLoading")->active(); })) << "until it answers";
    look("not paid", 3);
    EXPECT_EQ(storedAmount(tokens), had);
    cutConnection();
    spin();
    waitFor([&] { return dialog<ModalConnectionError>(); }, 60);
    look("no connection");
    restoreConnection();
    tap("retry");
    paid(had + 500);
    waitFor([&] { return dialog<ModalDailySpinV2>(); });
    back();
    waitFor([&] { return !dialog(); });
    EXPECT_FALSE(Context::Get<MainObservers>()->isPaused());
    look("left with the prize in the air");
    EXPECT_EQ(storedAmount(tokens), had + 500);
}

TEST_F(WheelJourney, WhoeverLeavesBeforeThePrizeIsPaidStillSeesIt) {
    begin("settled");
    draw(1, free500);
    int64_t had = storedAmount(tokens);
    server.delayNextReply("DailySpinPay", 8);
    tap("dailyGift");
    run(2);
    tap("wheel/StateReady/spin");
    run(3);
    spin();
    paid(had + 500);
    back();
    waitFor([&] { return dialog<ModalDailyReward>(); });
    run(8);
    look("gift again");
}

TEST_F(WheelJourney, WhoComesBackBeforeTheReplyToHisPrizeFindsTheGoldenWheel) {
    begin("settled");
    open();
    run(2);
    server.delayNextReply("DailySpinPay", 5);
    spin();
    waitFor([&] { return !server.commands("DailySpinPay").empty(); }, 10);
    back();
    waitFor([&] { return !dialog(); });
    open();
    waitFor([&] { return shown("StatePremium"); }, 20);
    look("golden wheel", 2);
}

TEST_F(WheelJourney, WhoeverLeavesAPrizeThatIsNotPaidReadsSo) {
    begin("settled");
    open();
    run(2);
    server.refuseNext("DailySpinPay");
    server.delayNextReply("DailySpinPay", 0.5);
    spin();
    waitFor([&] { return !server.commands("DailySpinPay").empty(); }, 10);
    back();
    run(3);
    dismiss();
}

TEST_F(WheelJourney, ASpinThatHisOtherDeviceHasTakenIsNotOfferedAndNeedsNoApology) {
    auto turnElsewhere = [&] { server.setRow(me(), "personal", "", {{"daily_spin_reset", now() + hour}}); };
    begin("settled");
    open();
    waitFor([&] { return shown("StateFree"); });
    run(2);
    turnElsewhere();
    spin();
    waitFor([&] { return shown("StatePremium"); }, 20);
    look("without an apology", 2);
    leave();

    restart(day);
    open();
    waitFor([&] { return shown("StateFree"); });
    run(2);
    turnElsewhere();
    send("EmptyRequest");
    EXPECT_TRUE(waitFor([&] { return shown("StatePremium"); }));
}

TEST_F(WheelJourney, AJackpotIsCelebratedAndCanBeLeft) {
    begin(
        {.player = "settled",
         .rows =
             R"({"personal": {"": {"daily_spin_reset": 1800000000}}, "currencies": {"23": {"type": 23, "amount": 3}}})"});
    draw(2, goldenJackpot);
    open();
    waitFor([&] { return shown("StatePremium"); });
    run(2);
    spin();
    run(6.5);
    film("jackpot", 5, 12);
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    look("what it pays", 2);
    draw(2, goldenJackpot);
    tapText("button_collect");
    waitFor([&] { return shown("StatePremium"); }, 20);

    run(3);
    spin();
    run(6.5);
    film("another jackpot", 5, 6);
    tapText("button_collect");
    waitFor([&] { return shown("StatePremium"); }, 20);

    draw(2, goldenJackpot);
    leave();
    open();
    waitFor([&] { return shown("StatePremium"); });
    run(2);
    spin();
    run(8);
    back();
    waitFor([&] { return !dialog(); });
    EXPECT_FALSE(Context::Get<MainObservers>()->isPaused());
    EXPECT_EQ(storedAmount(golden), 0);
}

TEST_F(WheelJourney, ItsHubRestsWhileItTurnsAlsoForWhoStopsTheNextSpinAtOnce) {
    begin(
        {.player = "settled",
         .rows =
             R"({"personal": {"": {"daily_spin_reset": 1800000000}}, "currencies": {"23": {"type": 23, "amount": 3}}})"});
    open();
    waitFor([&] { return shown("StatePremium"); });
    robot.tap("modalDailySpinV2Progression/auto");
    robot.run(0.3);
    robot.tap("stopAuto");
    robot.run(1.5);
    robot.tap("wallet/tokens", 0);
    EXPECT_FALSE(dialog<ModalCurrencyInfo>()) << "the prize would land on what he reads";
    EXPECT_FALSE(Scene::current().find("hub/press")->get<Button>()->answers());
    waitFor([&] { return storedAmount(golden) == 2; }, 20);
    waitFor([] { return Scene::current().find("hub/press")->get<Button>()->answers(); }, 20);
    tap("wallet/tokens");
    EXPECT_TRUE(dialog<ModalCurrencyInfo>());
}

TEST_F(WheelJourney, AFilmIsGoodForASpinAlsoAfterARestart) {
    begin({.player = "settled", .rows = R"({"personal": {"": {"daily_spin_reset": 1800000000}},
                                             "stats": {"total_visit_days": {"name": "total_visit_days", "c": 7}}})"});
    look("a gift at the wheel", 2);
    EXPECT_EQ(textAt("dailySpin/StateReady/badge/count"), "1");
    draw(2, golden800);
    open();
    look("a gift is handed over", 2.2);
    waitFor([&] { return shown("StatePremium"); }, 20);
    EXPECT_EQ(storedAmount(golden), 1);
    run(2);
    int64_t had = storedAmount(tokens);
    spin();
    paid(had + 800);
    waitFor([&] { return shown("StatePremium"); }, 20);
    run(2);
    spin();
    look("spins are short");
    server.delayNextReply("VideoAdsWatched", 4);
    tapText("button_watch_ad");
    waitFor([&] { return !server.commands("VideoAdsWatched").empty(); }, 20);
    run(1);
    back();
    waitFor([&] { return shown("StateFree"); }, 20);
    restart();
    EXPECT_EQ(textAt("dailySpin/StateReady/badge/count"), "1");

    draw(1, free500);
    had = storedAmount(tokens);
    tap("openMenu");
    look("menu");
    tap("tiles/dailySpin");
    waitFor([&] { return shown("StateFree"); });
    run(2);
    spin();
    paid(had + 500);
    waitFor([&] { return shown("StatePremium"); }, 20);
    leave();
}

TEST_F(WheelJourney, WhoComesBackWhileHisSpinsAreOnTheirWayIsNotSoldThemAgain) {
    begin({.player = "settled", .rows = R"({"personal": {"": {"daily_spin_reset": 1800000000}}})"});
    open();
    waitFor([&] { return shown("StatePremium"); }, 20);
    run(2);
    spin();
    server.delayNextReply("IAPProcess2", 8);
    tap("pack/buy");
    tapText("practice_purchase_buy");
    run(1);
    back();
    run(1);
    spin();
    waitFor([&] { return dialog<ModalItemsReceived>(); }, 20);
    run(2);
    tapText("button_collect");
    run(2);
    look("back at the wheel");
    EXPECT_TRUE(dialog<ModalDailySpinV2>());
}

TEST_F(WheelJourney, WhoDoesNotWaitForItsGiftSeesItComeAndHisDailyGiftAsWell) {
    begin({.player = "settled", .rows = R"({"stats": {"total_visit_days": {"name": "total_visit_days", "c": 7}}})"});
    for (int answer = 0; answer < 2; ++answer) server.delayNextReply("LoginRewardsGroupClaim2", 5);
    open();
    run(1);
    EXPECT_TRUE(shown("StateLoading"));
    leave();
    tap("dailyGift");
    tapText("button_collect");
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    EXPECT_TRUE(waitFor([&] { return shows("gift_visit_done"); })) << "his chest waits for what it holds";
    waitFor([&] { return !dialog(); });
    EXPECT_EQ(storedAmount(golden), 1);
}

TEST_F(WheelJourney, TheDailyGiftLeadsThereAndWaits) {
    begin("settled");
    tap("dailyGift");
    look("gift", 2);
    draw(1, free1000);
    int64_t had = storedAmount(tokens);
    tap("wheel/StateReady/spin");
    waitFor([&] { return shown("StateFree"); });
    look("wheel over it", 2);
    spin();
    paid(had + 1000);
    run(1.5);
    EXPECT_EQ(textAt("SharedInventoryToast1/strip/tokens/body/amount"), Sight::withoutMarkup(Format::grouped(had)))
        << "they have yet to fly";
    waitFor([&] { return dialog<ModalSpinAd>(); }, 20);
    tapText("button_later");
    waitFor([&] { return shown("StatePremium"); }, 20);
    run(2);
    for (const char* farewell : {"01", "02", "03", "04"})
        EXPECT_FALSE(shows(std::string("quip_spin_tomorrow_") + farewell)) << "the other turn waits behind its hub";
    tap("close");
    waitFor([&] { return dialog<ModalDailyReward>(); });
    look("gift again");
    tapText("button_collect");
    waitFor([&] { return !dialog(); });
}

TEST_F(WheelJourney, TheGiftThatWaitsThereIsAnnouncedOnceADayUntilHeTakesIt) {
    begin({.player = "settled", .rows = R"({"stats": {"total_visit_days": {"name": "total_visit_days", "c": 7}}})"});
    waitFor([&] { return shows("login_reward_ready"); }, 20);
    run(2);
    restart(hour);
    run(10);
    EXPECT_FALSE(shows("login_reward_ready"));
    restart(day);
    tap("knobs/shop");  // over which nothing is announced
    run(10);
    restart(hour);
    SharedToast::Make(me().id, "Somebody else has the word", {}, {});
    run(2);
    Game::loadContext("contextProgressionLobby");
    waitFor([&] { return shows("login_reward_ready"); }, 20);
    open();
    waitFor([&] { return storedAmount(golden) == 1; });
    waitFor([&] { return shown("StateFree"); }, 20);
    leave();
    run(3);
    EXPECT_FALSE(shows("login_reward_ready"));
}

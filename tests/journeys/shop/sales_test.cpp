#include "data/types/type_select.hpp"
#include "engine/input/reach.hpp"
#include "features/gifts/daily/modal_daily_reward.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/liveops/rollcalls/roll_call_modal.hpp"
#include "features/social/letters/modal_message_compose.hpp"
#include "features/store/dialogs/modal_shop_item1.hpp"
#include "features/store/model/shop_live_operation.hpp"
#include "features/store/popups/modal_limited_time_offer.hpp"
#include "features/store/sale_dialogs/modal_sales.hpp"
#include "features/store/sale_dialogs/modal_sales_carousel.hpp"
#include "features/store/sales/sale_packages.hpp"
#include "features/store/stockup/modal_shop_stockup_powerups.hpp"
#include "features/store/web/modal_webstore_ad.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/pop_up_turns.hpp"
#include "lobby/observers/main_observers.hpp"
#include "lobby/queue/main_queue.hpp"
#include "services/practice/practice_web_store.hpp"
#include "tests/journeys/support/buying_journey.hpp"

namespace {
class SalesJourney : public BuyingJourney {
protected:
    static constexpr double restOfTheWeek = 14 * hour;  // sales turn on Fridays

    // On the page that shows.
    static int offered() {
        std::vector<ModalShopItem1*> pages = Scene::current().findComponents<ModalShopItem1>();
        std::erase_if(pages, [](auto* page) { return !page->object().active(); });
        return pages.size() == 1 ? pages.front()->item()->id() : 0;
    }
    void turn(const std::string& arrow) {
        tap("modalSalesCarousel/" + arrow);
        run(1);
    }
    // By one of the next visits' pop-ups, of which each has room for two.
    template <class Dialog>
    bool called() {
        for (int visit = 0; visit < 4; ++visit) {
            if (visit > 0) restart(hour);
            waitFor([&] {
                if (dialog() && !dialog<Dialog>()) dialog()->close();
                return dialog<Dialog>() || Context::Get<MainQueue>()->completed();
            });
            if (dialog<Dialog>()) return true;
        }
        return false;
    }
    static void setData(std::string_view prefab, const char* data) {
        TypeSelect::Select("prefabs")->firstWhere("key", prefab)->set("data", data);
    }
};

TEST_F(SalesJourney, TheTinIsFoundInTheCarouselPaidForOnceAndPaysForSevenDays) {
    begin("settled");
    tap("salesPlace/sales");
    look("the sale of the week");
    EXPECT_EQ(offered(), 12106);
    tap("modalSalesCarousel/right");
    film("turning", 0.8, 6);
    look("welcome");
    turn("left");
    EXPECT_EQ(offered(), 12106);
    for (int page = 0; page < 3; ++page) {
        turn("right");
        EXPECT_NE(offered(), 12002) << "it costs as much, and holds less";
    }
    look("tin");
    ASSERT_EQ(offered(), 12003);

    server.refuseNext("IAPInitiate");
    tap("panel/buy");
    dismiss("purchase_failed");
    tap("panel/buy");
    tapText("button_cancel");
    run(1);
    EXPECT_EQ(storedAmount(tokens), purse);

    tapTwice("panel/buy");
    run(1);
    payAcrossACut();
    EXPECT_FALSE(dialog());
    EXPECT_FALSE(Context::Get<MainObservers>()->isPaused());
    EXPECT_EQ(server.commands("IAPInitiate").size(), 3u);
    EXPECT_EQ(storedAmount(tokens), purse + 3000);

    restart(day);
    run(1);
    EXPECT_EQ(storedAmount(tokens), purse + 6000);
    server.setRow(me(), "users", "", {{"skip_main_queue_pops", 0}});
    restart(10 * day);
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    look("the days that he has missed", 2);
    claim();
    EXPECT_EQ(storedAmount(tokens), purse + 7 * 3000);
}

TEST_F(SalesJourney, WhoIsQuickerThanTheOffersSeesThemCome) {
    server.delayNextReply("SalePackagesGet", 8);
    begin("settled");
    tap("salesPlace/sales");
    run(1);
    look("on their way");
    EXPECT_TRUE(waitFor([&] { return dialog<ModalSalesCarousel>(); }));
}

TEST_F(SalesJourney, WhatArrivesLateLeavesHimHisLetter) {
    begin("settled");
    tap("salesPlace/sales");
    run(1);
    tap("panel/buy");
    server.delayNextReply("IAPProcess2", 8);
    tapText("practice_purchase_buy");
    run(1);
    back();
    ASSERT_TRUE(waitFor([&] { return !dialog(); }, 4));
    ModalMessageCompose::Make("900001", "Thank you!");
    run(12);
    EXPECT_TRUE(dialog<ModalMessageCompose>());
    back();
    claim();
}

TEST_F(SalesJourney, TheLobbysIconGoesOnToTheNextOfferWhenOneIsBought) {
    begin("settled");
    run(1);
    tap("offerIcon");
    look("welcome");
    EXPECT_EQ(offered(), 12000);
    tap("panel/buy");
    server.delayNextReply("IAPProcess2", 8);
    tapText("practice_purchase_buy");
    film("on its way", 1.5, 2);
    back();
    run(1);
    tap("offerIcon");
    claim();
    EXPECT_EQ(offered(), 0) << "he has it now";
    MonoModal::CloseAll();
    look("lobby");
    tap("offerIcon");
    run(1);
    EXPECT_EQ(offered(), 12106);
}

TEST_F(SalesJourney, WhoBuysBeforeThePopUpsIsLeftInPeaceButForHisDailyGift) {
    for (bool gift : {true, false}) {
        begin({.player = "settled", .popUps = true});
        if (!gift) server.setRow(me(), "login_reward_groups_2", "8", {{"next_claim_time", INT32_MAX}});
        restartAndStay(gift ? day : hour);
        server.delayNextReply("WebstoreCheckForPurchase", 6);
        tap("salesPlace/sales");
        tap("panel/buy");
        tapText("practice_purchase_buy");
        claim();
        while (dialog<ModalSalesCarousel>()) back(), run(1);
        if (gift) waitFor([&] { return dialog<ModalDailyReward>(); });
        run(8);
        EXPECT_EQ(MonoModal::OpenModals().size(), gift ? 1u : 0u);
    }
}

TEST_F(SalesJourney, AtTheEndOfItsWeekASaleSaysSoAndTheNextOneComes) {
    begin("settled");
    restart(restOfTheWeek - 30);
    tap("salesPlace/sales");
    look("last seconds");
    turn("right");
    int another = offered();
    run(30);
    EXPECT_EQ(offered(), another) << "it has not ended";
    turn("left");
    waitFor([&] { return shows("sale_expired"); });
    look("over");
    tapText("okay");
    run(1);
    EXPECT_FALSE(dialog());
    look("a new week", 4);
    EXPECT_TRUE(textAt("sales/timer/time").starts_with("6") && textAt("sales/timer/time").ends_with("23h"));
    EXPECT_EQ(server.commands("LiveOpsSetupShop").size(), 3u) << "once for each week, and once for the swap";
    std::vector<ShopItemPtr> goods = LiveOps::ActiveItems<ShopLiveOperation>().at(0)->shopItems();
    ASSERT_EQ(goods.size(), 1u);
    EXPECT_TRUE(goods[0]->available());

    tap("salesPlace/sales");
    run(1);
    EXPECT_EQ(offered(), 12107);
    back();
    run(1);
    EXPECT_FALSE(dialog());
}

TEST_F(SalesJourney, ASaleLeavesTheOpenShopAtItsEnd) {
    auto isThere = [] { return !Reach::objectsAt("ChickletShopItem-12106").empty(); };
    begin("settled");
    restart(restOfTheWeek - 30);
    tap("knobs/shop");
    ASSERT_TRUE(waitFor(isThere));
    EXPECT_TRUE(waitFor([&] { return !isThere(); }, minute));
}

TEST_F(SalesJourney, ASaleThatBeginsDuringARoundIsThereAfterIt) {
    pass(restOfTheWeek - 100);
    begin("settled");
    run(30);
    arriveAfterRound({});
    run(80);
    skipToNextRound();
    backToLobby();
    EXPECT_TRUE(waitFor([] {
        return std::ranges::any_of(SalePackages::activeSalePackages(),
                                   [](auto& sale) { return sale->endTime() != -1; });
    }));
}

TEST_F(SalesJourney, ASaleForTicketsHelpsHimToThem) {
    begin({.player = "settled", .rows = R"({"currencies": {"14": {"amount": 5}}})"});
    restart(9 * 7 * day);
    tap("salesPlace/sales");
    look("for tickets");
    ASSERT_EQ(offered(), 12105);
    tap("panel/buy");
    tapBuy(4);
    claim();
    claim();
    EXPECT_EQ(storedAmount(pink), 5 + 10 - 12);
}

TEST_F(SalesJourney, WhoComesBackWhileItIsOnItsWayPaysOnce) {
    begin("settled");
    restart(9 * 7 * day);
    int64_t before = storedAmount(pink);
    server.delayNextReply("SalePackagesBuy", 10);
    for (int times = 0; times < 2; ++times) {
        tap("salesPlace/sales");
        run(1);
        robot.tap("panel/buy", 0);
        run(1);
        back();
        run(1);
    }
    claim();
    EXPECT_EQ(storedAmount(pink), before - 12);
}

TEST_F(SalesJourney, WhoTurnsThePagesWhileItIsOnItsWayIsNotOfferedItAgain) {
    begin("settled");
    auto open = [&] {
        tap("salesPlace/sales");
        run(1);
        turn("right");
        EXPECT_EQ(offered(), 12000);
    };
    open();
    server.delayNextReply("IAPProcess2", 15);
    tap("panel/buy");
    tapText("practice_purchase_buy");
    run(1);
    back();
    run(1);
    open();
    turn("left");
    claim();
    EXPECT_EQ(offered(), 12106);
    look("he has it", 0);
    turn("right");
    EXPECT_EQ(offered(), 12001);
    look("the next one", 0);
}

TEST_F(SalesJourney, APageWhoseConditionEndsMakesWayAndTheLastClosesTheCarousel) {
    begin("settled");
    setData("modal_sales_carousel", R"({"prefabs": [
        {"prefab_key": "modal_sale_tin", "active_ml": "0"},
        {"prefab_key": "modal_sale_basket", "active_ml":
            [{"type": "cell", "rowSet": "currencies", "rowKey": "14", "column": "amount", "operator": ">=", "target": 50}]},
        {"prefab_key": "modal_sale_welcome", "active_ml":
            [{"type": "cell", "rowSet": "currencies", "rowKey": "14", "column": "amount", "operator": ">=", "target": 10}]}]})");
    auto afterSpendingDownTo = [&](int tickets) {
        server.setRow(me(), "currencies", "14", {{"amount", tickets}});
        send("Heartbeat");
        look(std::to_string(tickets) + " tickets", 1.5);
        return offered();
    };
    tap("salesPlace/sales");
    EXPECT_EQ(afterSpendingDownTo(55), 12001);
    EXPECT_EQ(afterSpendingDownTo(20), 12000);
    EXPECT_EQ(afterSpendingDownTo(0), 0);
    EXPECT_FALSE(dialog());

    setData("modal_sales_carousel", R"({"prefabs": [
        {"prefab_key": "modal_sale_tin", "active_ml":
            [{"type": "cell", "rowSet": "currencies", "rowKey": "27", "column": "amount", "operator": "<", "target": 13000}]},
        {"prefab_key": "modal_sale_basket"}]})");
    tap("salesPlace/sales");
    tap("panel/buy");
    tapText("practice_purchase_buy");
    claim();
    EXPECT_EQ(offered(), 12001);
    ASSERT_TRUE(dialog<ModalSalesCarousel>());
    EXPECT_EQ(dialog()->rootCanvasGroup().alpha(), 1) << "what he has bought has ended its own condition";
}

TEST_F(SalesJourney, TheSaleOfTheWeekCallsOnceOnWhoKnowsTheShop) {
    begin({.player = "settled", .rows = R"({"shop_items": {"12060": {"type": 12060, "buys": 1}}})", .popUps = true});
    auto calls = [&] {
        bool called = false;
        waitFor([&] {
            called |= offered() == 12106;
            MonoModal::CloseAll();
            return Context::Get<MainQueue>()->completed();
        });
        restart(hour);
        return called ? 1 : 0;
    };
    EXPECT_EQ(calls() + calls() + calls() + calls(), 1);
}

TEST_F(SalesJourney, WhoHasTicketsButHardlyATokenIsOfferedASwap) {
    begin({.player = "settled",
           .rows = R"({"shop_items": {"12060": {"type": 12060, "buys": 1}}, "currencies": {"27": {"amount": 300}}})",
           .popUps = true});
    ASSERT_TRUE(called<ModalLimitedTimeOffer>());
    look("a swap", 2);
    int64_t before = storedAmount(tokens), tickets = storedAmount(pink);
    tap("ModalLimitedTimeOffer/group/panel/buy");
    claim();
    EXPECT_EQ(storedAmount(tokens), before + 5000);
    EXPECT_EQ(storedAmount(pink), tickets - 40);
    server.setRow(me(), "currencies", "27", {{"amount", 300}});
    restart(hour);
    EXPECT_FALSE(called<ModalLimitedTimeOffer>()) << "every third day at most";
}

constexpr const char* hardlyAToken = R"({"shop_items": {"12060": {"type": 12060, "buys": 1}},
                                         "currencies": {"14": {"amount": 0}, "27": {"amount": 0}}})";

TEST_F(SalesJourney, AFilmPaysAlsoWhoHasLeftItsOffer) {
    begin({.player = "settled", .rows = hardlyAToken, .popUps = true});
    ASSERT_TRUE(called<ModalLTO>());
    int64_t before = storedAmount(tokens);
    server.delayNextReply("VideoAdsWatched", 4);
    tapText("button_watch_ad");
    waitFor([&] { return storedAmount(tokens) == before + 300; });
    run(1);
    back();
    claim();
}

TEST_F(SalesJourney, WhoHasHardlyATokenIsOfferedFilmsAndLaterTheWebStore) {
    begin({.player = "settled", .rows = hardlyAToken, .popUps = true});
    ASSERT_TRUE(called<ModalLTO>());
    look("a film");
    int64_t before = storedAmount(tokens);
    for (int film = 0; film < 3; ++film) {
        tapText("button_watch_ad");
        claim();
    }
    look("no more films");
    EXPECT_EQ(storedAmount(tokens), before + 900);
    EXPECT_FALSE(shows("button_watch_ad"));
    restart(hour);
    ASSERT_TRUE(called<ModalWebstoreAd>());
    look("web store", 2);
    tap("visit");
    look("its page");
    EXPECT_TRUE(dialog<ModalPracticeWebStore>());
    tap("ChickletShopItem-12003/picture");
    look("what is inside");
    tap("things/chickletMLToken(Clone)");
    tapText("okay");
    tapText("okay");
    tap("modalPracticeWebStore/panel/close");
}

TEST_F(SalesJourney, WhoHasUsedUpHisPowerUpsIsOfferedNewOnesForTickets) {
    begin({.player = "settled",
           .rows = R"({"shop_items": {"12060": {"type": 12060, "buys": 1}},
                       "power_ups": {"1": {"amount": 0}, "2": {"amount": 0}, "3": {"amount": 0}}})",
           .popUps = true});
    ASSERT_TRUE(called<ModalShopStockupPowerupsIAP>());
    look("power-ups", 2);
    int64_t tickets = storedAmount(pink);
    tapBuy(7);
    claim();
    EXPECT_EQ(storedAmount(pink), tickets - 12);
    EXPECT_FALSE(called<ModalShopStockupPowerupsIAP>()) << "once a week at most";
}

TEST_F(SalesJourney, ARollCallsOfferAnswersOnceWhenWhatWasBoughtIsTaken) {
    begin("settled");
    int answers = 0;
    auto call = [&](const Map& data) {
        const Method& make = *ClassInfo::find("ModalShopItem")->function("Make");
        make(nullptr, {data, Value::box(RollCallDone{[&] { ++answers; }}), Value()});
    };
    call({});
    EXPECT_EQ(answers, 1) << "with nothing to offer";
    call({{"_sale_ids", List{12000}}});
    look("single offer");
    tapTwice("panel/buy");
    tapText("practice_purchase_buy");
    run(2);
    EXPECT_EQ(answers, 1);
    claim();
    EXPECT_EQ(answers, 2);
    EXPECT_EQ(storedAmount(tokens), purse + 10'000);

    restart(restOfTheWeek - 60);
    call({{"_sale_ids", List{12106}}});
    run(1);
    EXPECT_EQ(answers, 2);
    EXPECT_TRUE(waitFor([&] { return shows("sale_expired"); }, 70));
    EXPECT_EQ(answers, 3);
}

TEST_F(SalesJourney, InTheRoomsHeIsOfferedBoxesForTokens) {
    begin({.player = "settled", .rows = R"({"shop_items": {"12060": {"type": 12060, "buys": 1}}})"});
    run(1);  // the season has begun
    server.setRow(me(), "crafting_recipes", "1001", {{"type", 1001}, {"unlocked", 1}});
    send("Heartbeat");
    auto offerSomethingElse = [](const Action& next) {
        ModalMessage::Make(StringLocalized("shop_special_offer"));
        next();
    };
    Game::popUpInTurn(*Game::Context(), PopUpKind::Offer, offerSomethingElse);
    tapText("okay");
    tap("rooms/enter");
    tapText("okay");  // so it goes
    run(3);
    EXPECT_FALSE(shows("shop_special_offer")) << "one a visit";
    restart(hour);
    tap("rooms/enter");
    ASSERT_TRUE(waitFor([&] { return shows("shop_special_offer"); }));
    look("boxes", 2);
    EXPECT_TRUE(shows("info_supply_box")) << "what lies in them";
    tap("panel/buy");
    waitFor([&] { return storedAmount(tokens) == purse - 1200; });
    look("bought", 3);
}

TEST_F(SalesJourney, TheOtherDialogsOfOffers) {
    begin("settled");
    ModalSales::Make({}, "modal_sales");
    look("all sales");
    EXPECT_EQ(Scene::current().find("shelf/tray")->childAt(1)->name(), "ChickletShopItem-12000");
    for (const char* key : {"modal_sale_story", "modal_sale_chapter", "modal_sale_streak", "modal_sale_collector_1",
                            "modal_webstore_ad"}) {
        back();
        run(0.5);
        MonoModal::Make(key);
        look(key, 1.5);
        EXPECT_TRUE(dialog()) << key;
    }
    back();
    setData("modal_sale_chapter", R"({"sale_ids": [12101]})");
    MonoModal::Make("modal_sale_chapter");
    run(1);
    EXPECT_TRUE(dialog<ModalSales>()) << "that sale is over, but there are others";
}
}  // namespace

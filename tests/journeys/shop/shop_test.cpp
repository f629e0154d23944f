#include "base/text/format.hpp"
#include "base/value/json.hpp"
#include "common/game/session.hpp"
#include "common/platform/navigation.hpp"
#include "common/rules/payouts.hpp"
#include "common/scene_helpers/paths.hpp"
#include "data/types/type_data_loader.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "display/tokens/chicklet_ml_token2.hpp"
#include "engine/platform/profile.hpp"
#include "engine/scene/scene.hpp"
#include "engine/services/scripted_outside.hpp"
#include "engine/ui/button.hpp"
#include "features/social/chat/shared_chat_client.hpp"
#include "features/store/sale_dialogs/modal_sales_carousel.hpp"
#include "features/store/shop/modal_progression_shop.hpp"
#include "features/store/shop/open_shop.hpp"
#include "features/store/stockup/modal_shop_stockup1.hpp"
#include "features/store/stockup/modal_shop_stockup_powerups.hpp"
#include "features/store/web/webstore.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/screens/context.hpp"
#include "lobby/pregame/dialogs/modal_progression_pre_game.hpp"
#include "room/offers/modal_additional_daubs.hpp"
#include "server/definitions/short_rule.hpp"
#include "services/ads/ad_player_on_app_open.hpp"
#include "tests/journeys/support/buying_journey.hpp"

namespace {
class ShopJourney : public BuyingJourney {
protected:
    void openTab(const std::string& tab) { tap("tabs/" + tab + "/off"); }
    int64_t storedPowerUps() {
        int64_t all = 0;
        for (int kind = 1; kind <= 12; ++kind) all += stored("power_ups", std::to_string(kind))["amount"].integer();
        return all;
    }
    void tapPlay(int cards, int light = 1) {
        openStory(3);
        tap("cards" + std::to_string(cards));
        tapLight(light);
    }
    // In a round, by a button whose price he lacks. They come when he is back there.
    void buyTicketsAndLeave(const char* button) {
        tap(button);
        server.delayNextReply("ShopBuy", 8);
        tapBuy(4);
        run(1);
        back();
        claim();
    }
};

TEST_F(ShopJourney, EachTabShowsItsGoodsAndNothingThatHeCannotUse) {
    begin({.player = "settled", .rows = R"({"users": {"": {"alliance": 0}}})"});  // in no club
    look("lobby");
    EXPECT_EQ(textAt("films/count"), "1");
    tap("knobs/shop");
    look("offers");
    tap("ChickletShopItem-12000/info");
    look("what it holds");
    dialog()->object().getAllBelow<ChickletMLToken2>().back()->onTap();
    look("its dauber");
    back();
    run(1);
    back();
    EXPECT_TRUE(hasTile(11));
    EXPECT_FALSE(shows("shop_tab_club"));
    for (const char* tab : {"tokens", "powers", "tickets", "glasses"}) {
        openTab(tab);
        look(tab);
        EXPECT_EQ(hasTile(10) && hasTile(29), tab == std::string("tokens")) << "golden spins";
    }
    EXPECT_NE(send("ShopBuy", {{"id", 9}})["code"], Value(1));

    tap("modalProgressionShop/close");
    tap("wallet/tickets/body/plus");
    run(1);
    EXPECT_TRUE(hasTile(4));

    PlatformProfile::current().width *= 0.8f;
    run(1);
    Rect shelf = Scene::current().find("board/goods")->worldRect();
    std::vector<Object*> goods = Scene::current().find("board/goods/tray")->children();
    EXPECT_NEAR(goods.front()->worldRect().x - shelf.x, shelf.endX() - goods.back()->worldRect().endX(), 2)
        << "in a narrower window, too, they stand in the middle";
}

TEST_F(ShopJourney, NobodyPaysAPriceThatHeHasNotSeen) {
    begin("settled");
    auto change = [&](const char* table, int row, const char* column, const char* price) {
        server.setDefinition(table, row, {{column, Json::write(ShortRule::read(price).value())}});
        bool loaded = false;
        TypeDataLoader::load([&] { loaded = true; }, TypeDataLoader::When::Reload);
        waitFor([&] { return loaded; });
    };
    tap("knobs/shop");
    openTab("powers");
    change("shop_items", 12062, "cost", "currencies/14 >= 30");
    tapBuy(12062);
    look("a new price");
    dismiss(StringLocalized("price_changed", {30}).value());
    EXPECT_EQ(storedAmount(pink), 60);
    EXPECT_EQ(textAt("ChickletShopItem-12062/buy"), "30");
    tapBuy(12062);
    claim();
    EXPECT_EQ(storedAmount(pink), 60 - 30);

    tap("modalProgressionShop/close");
    tapText("button_play");
    run(1);
    change("bingo_rooms", 21, "cost_ml", "currencies/27 >= linear/0/150");
    tapLight(1);
    dismiss(StringLocalized("price_changed", {300}).value());
    EXPECT_TRUE(server.commands("BingoGameBegin").empty());
    tapLight(1);
    waitForPlay();
}

// As when the server was stopped for it. What an open tile shows is sold neither at another price nor with less.
TEST_F(ShopJourney, WhatTheMakersChangeWhileHisPhoneSleepsIsThereWhenItWakes) {
    begin("settled");
    auto changeMeanwhile = [&](const char* table, int row, const char* column, const char* rule) {
        cutConnection();
        server.setDefinition(table, row, {{column, Json::write(ShortRule::read(rule).value())}});
        restoreConnection();
        run(5);
    };
    auto buy = [&](int item, int64_t pays, int64_t thanks = 0) {
        int64_t before = storedAmount(tokens);
        tapBuy(item);
        waitFor([&] { return dialog<ModalMessage>(); });
        look("not what he has seen");
        tapText("okay");
        run(1);
        look("what there is now");
        EXPECT_TRUE(shows(std::to_string(pays)));
        tapBuy(item);
        tapText("practice_purchase_buy");
        claim();
        EXPECT_EQ(storedAmount(tokens), before + pays + thanks);
    };
    tap("knobs/shop");
    run(1);
    changeMeanwhile("_sale_packages", 12106, "payout", "currencies/27 += 100");
    buy(12106, 100);
    openTab("tokens");
    changeMeanwhile("iaps", 12004, "payout", "currencies/27 += 200");
    buy(12004, 200, vipThanks);
    changeMeanwhile("shop_items", 12062, "cost", "currencies/14 >= 30");
    openTab("powers");
    EXPECT_EQ(textAt("ChickletShopItem-12062/buy"), "30");
}

TEST_F(ShopJourney, ACurrencyBuysOnceOrNotAtAll) {
    begin("settled");
    int64_t powerUps = storedPowerUps();
    tap("knobs/shop");
    openTab("powers");
    server.refuseNext("ShopBuy");
    tapBuy(12062);
    dismiss("purchase_failed");
    EXPECT_EQ(storedAmount(pink), 60);

    server.loseNextReply("ShopBuy");
    tapBuy(12062, 2);
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    for (const char* below : {"tabs/tokens/off", "ChickletShopItem-12062/buy"})
        EXPECT_EQ(Scene::current().find(below)->get<Selectable>()->state(), Selectable::State::Normal)
            << below << " comes back in its colours";
    claim();
    look("five more");
    EXPECT_EQ(storedAmount(pink), 60 - 8);
    EXPECT_EQ(storedPowerUps(), powerUps + 5);
    EXPECT_EQ(textAt("epic/body/amount"), "9");

    // He leaves while it is on its way, and gets it all the same.
    server.delayNextReply("ShopBuy", 2);
    tapBuy(7);
    run(0.3);
    EXPECT_EQ(Scene::current().find("ChickletShopItem-7/buy")->get<Selectable>()->state(), Selectable::State::Normal)
        << "most answers are there by then";
    run(0.5);
    EXPECT_FALSE(Scene::current().find("modalProgressionShop/close")->get<Button>()->interactable()) << "it says so";
    EXPECT_TRUE(Scene::current().find("ChickletShopItem-7/buy/waiting")->active()) << "in the place of its price";
    back();
    claim();
    look("lobby");
    EXPECT_FALSE(dialog());
    EXPECT_EQ(storedAmount(pink), 60 - 8 - 12);
    EXPECT_EQ(storedPowerUps(), powerUps + 5 + 25);
    EXPECT_FALSE(AdPlayerOnAppOpen::held());
}

TEST_F(ShopJourney, OverAnotherDialogItShowsWhatHePaysAndLeavesNoSecondShopBelow) {
    begin("settled");
    tap("knobs/shop");
    run(1);
    ModalItemsReceived::MakeRestore(Helpers::CreatePayoutZML("currencies", 27, "+=", 100));
    Helpers::OpenShop(ShopTab::PinkTickets);
    tapBuy(4);
    claim();
    look("paid");
    back();
    claim();
    EXPECT_FALSE(dialog());
}

TEST_F(ShopJourney, WhatWasPaidAsTheGameWasKilledIsShownOnceAndWhatHeHasSeenIsNot) {
    begin("settled");
    int64_t powerUps = storedPowerUps();
    tap("knobs/shop");
    openTab("powers");
    server.delayNextReply("ShopBuy", 5);
    tapBuy(12062);
    run(1);
    restart(minute);
    waitFor([this] { return shows("season_left_behind"); });
    look("unseen");
    claim();
    restart(minute);
    run(3);
    EXPECT_FALSE(dialog());

    tap("knobs/shop");
    openTab("powers");
    tapBuy(12062);
    waitFor([&] { return storedPowerUps() == powerUps + 5 + 5; });
    send("EmptyRequest");  // within the same second
    claim();
    run(4);
    restart(minute);
    run(3);
    EXPECT_FALSE(dialog());

    for (int purse = 0; purse < 2; ++purse) send("ShopBuy", {{"id", 1}});
    restart(minute);
    waitFor([this] { return shows("season_left_behind"); });
    EXPECT_TRUE(shows(Format::grouped(2000))) << "both together";
}

TEST_F(ShopJourney, WhoGoesOnTappingAtOkayBuysNothingUnlessHeInsists) {
    begin("settled");
    tap("knobs/shop");
    openTab("tickets");
    auto goOnTappingAtOkay = [this](int times) {
        tap("balance");
        run(1);
        look("what it is");
        Vec2 okay = Scene::current().find("okay")->worldPosition();
        for (int i = 0; i < times; ++i) {
            robot.tapAt(okay);
            robot.run(0.5);
        }
        run(1);
        look("the shop again");
    };
    goOnTappingAtOkay(6);
    EXPECT_TRUE(server.commands("ShopBuy").empty());
    goOnTappingAtOkay(9);
    EXPECT_EQ(server.commands("ShopBuy").size(), 1u);
}

TEST_F(ShopJourney, WhoComesBackWhileHisTokensAreOnTheirWayIsNotToldThatHeLacksThem) {
    begin("broke");
    tapPlay(4, 5);
    tap("toShop/shop");
    tapBuy(12002);
    server.delayNextReply("IAPProcess2", 10);
    tapText("practice_purchase_buy");
    run(1);
    back();
    run(1);
    tapLight(5);
    tap("toShop/shop");
    claim();
    look("back at his cards");
    EXPECT_TRUE(dialog<ModalProgressionPreGame>());
}

TEST_F(ShopJourney, WhatHeBuysForTheLastBallsPowerUpOnASlowLineComesInTime) {
    playToTheLastBallWithoutPowerUps();
    buyTicketsAndLeave("powerUp");
    tap("powerUp");
    EXPECT_EQ(server.commands("PowerUpsUse").size(), 1u);
}

TEST_F(ShopJourney, WhatHeBuysForMoreDaubsOnASlowLineComesInTime) {
    begin({.player = "dev", .rows = R"({"currencies": {"14": {"amount": 0}}})"});
    startRound({.cards = 2, .light = 3});
    auto offered = [&] { return dialog<ModalAdditionalDaubs>() && dialog<ModalAdditionalDaubs>()->introComplete(); };
    playUntil(offered, Hands::Daubs);
    run(7);
    buyTicketsAndLeave("use");
    run(8);
    EXPECT_TRUE(offered()) << "he has the whole time again";
}

TEST_F(ShopJourney, WhatHeLacksIsOfferedAndThenHisFirstWishIsBought) {
    begin({.player = "settled", .rows = R"({"currencies": {"14": {"amount": 0}}})"});
    int64_t glasses = storedAmount(100);
    tap("knobs/shop");
    openTab("glasses");
    tapBuy(8, 2);
    look("out of tickets");
    EXPECT_EQ(MonoModal::OpenModals().size(), 2u);
    back();
    look("back in the shop");
    EXPECT_TRUE(server.commands("ShopBuy").empty());

    tapBuy(8);
    tapBuy(4);
    claim();
    claim();
    look("bought");
    EXPECT_EQ(storedAmount(tokens), purse - 1500);
    EXPECT_EQ(storedAmount(pink), 10 - 3);
    EXPECT_EQ(storedAmount(100), glasses + 10);
    EXPECT_EQ(textAt("glassesLeft/left"), std::to_string(glasses + 10));
}

TEST_F(ShopJourney, TheTeaIsFreeOnceADayAndComesBackWhileHeWaits) {
    auto hasHad = [&](const char* share) { return std::string(textAt("limit")).ends_with(share); };
    begin("settled");
    tap("wallet/tokens/body/plus");
    tapBuy(12060);
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    EXPECT_TRUE(Scene::current().find("StateLocked/backIn")->active()) << "it says so before he is back in the shop";
    claim();
    look("taken");
    EXPECT_TRUE(hasHad("1/1"));
    EXPECT_NE(send("ShopBuy", {{"id", 12060}})["code"], Value(1));
    EXPECT_NE(send("LoginRewardsGroupClaim2", {{"row_id", 12000}})["code"], Value(1));

    restart(14 * hour - minute);
    tap("wallet/tokens/body/plus");
    look("nearly midnight");
    EXPECT_TRUE(hasHad("1/1"));
    server.delayNextReply("LoginRewardsGroupClaim2", 3);
    waitFor([&] { return hasHad("0/1"); }, minute);
    EXPECT_EQ(server.commands("LoginRewardsGroupClaim2").size(), 2u) << "his own, and one for the refill";
    tapBuy(12060);
    claim();
    EXPECT_EQ(storedAmount(tokens), purse + 200);
}

TEST_F(ShopJourney, TheFilmAtItsFootPaysOnlyWhenItIsWatchedToItsEnd) {
    begin({.player = "settled", .rows = R"({"ad_placements": {"3": {"used_today": 2, "last_used": 1799920000}}})"});
    tap("knobs/shop");
    tap("filmOffer/watch");
    tap("sheet/close");
    server.refuseNext("VideoAdsWatched");
    tap("filmOffer/watch");
    dismiss();
    EXPECT_EQ(storedAmount(tokens), purse);

    server.loseNextReply("VideoAdsWatched");
    tap("filmOffer/watch");
    claim();
    look("no more films");
    EXPECT_EQ(storedAmount(tokens), purse + 300);
    EXPECT_FALSE(shows("button_watch_ad"));
    back();
    run(1);
    EXPECT_FALSE(Scene::current().find("films/count"));
}

TEST_F(ShopJourney, AFilmThatCouldNotBeReportedIsPaidAtTheNextStart) {
    begin("settled");
    tap("knobs/shop");
    tap("filmOffer/watch");
    cutConnection();
    run(20);
    restartAndStay(minute);
    waitFor([&] { return dialog<ModalConnectionError>(); }, 60);
    look("still without a line", 15);
    restoreConnection();
    tap("retry");
    reachLobby();
    waitFor([this] { return shows("season_left_behind"); });
    claim();
    restart(minute);
    run(3);
    EXPECT_FALSE(dialog());
    EXPECT_EQ(storedAmount(tokens), purse + 300);
}

TEST_F(ShopJourney, WhoCannotPayForARoundIsOfferedWhatCoversIt) {
    begin("broke");
    tapPlay(4, 5);
    tap("toShop/shop");
    look("out of tokens");
    EXPECT_TRUE(hasTile(3) && hasTile(12002)) << "6,000 are wanted";
    back();
    look("back at his cards");
    EXPECT_TRUE(dialog<ModalProgressionPreGame>());

    // The swap wants tickets that he lacks as well, and the store is told no.
    tapLight(5);
    tap("toShop/shop");
    tapBuy(3);
    look("out of tickets too");
    EXPECT_FALSE(hasTile(4) || hasTile(5)) << "he is not sold tickets for tokens to get tokens";
    back();
    tapBuy(12002);
    tapText("button_cancel");
    run(1);
    EXPECT_TRUE(dialog<ModalShopStockup1>());
    EXPECT_TRUE(server.commands("BingoGameBegin").empty());

    int64_t had = storedAmount(tokens);
    tapBuy(12002, 2);
    run(1);
    payAcrossACut();
    waitForPlay();
    EXPECT_EQ(storedAmount(tokens), had + 11'000 - 6000);
}

TEST_F(ShopJourney, AFilmPaysForOneCard) {
    auto refillMeanwhile = [&] {
        run(1);
        int64_t last = stored("currencies", "27")["sync_last"].integer();
        server.setRow(me(), "currencies", "27", {{"amount", 100}, {"sync_last", last + 60}});
        send("Heartbeat");
    };
    begin("broke");
    tapPlay(1);
    tap("toShop/shop");
    look("a film would do");
    tapBuy(12050);
    refillMeanwhile();
    claim();
    waitForPlay();
    EXPECT_EQ(storedAmount(tokens), 100 + 300 - 100);

    // The same where a film is the last thing that is free.
    begin({.player = "broke", .rows = R"({"personal": {"": {"daily_spin_reset": 2000000000}}})"});
    for (const char* gift : {"8", "20"})
        server.setRow(me(), "login_reward_groups_2", gift, {{"next_claim_time", INT32_MAX}});
    send("Heartbeat");
    tapPlay(1);
    tap("film/watch");
    tap("sheet/close");
    run(1);
    server.delayNextReply("VideoAdsWatched", 3);
    tap("film/watch");
    refillMeanwhile();
    claim();
    waitForPlay();
}

TEST_F(ShopJourney, OnApplesStoreHeCanAskForEarlierPurchases) {
    begin({.player = "settled", .profile = "iphone-notch"});
    tap("knobs/shop");
    look("restore");
    ScriptedOutside::current()->play(
        {{"store", Map{{"restore", Map{{"answer", Map{{"done", true}}}, {"seconds", 20}}}}}});
    for (int times = 0; times < 2; ++times) {
        tapText("purchase_restore");
        run(11);
    }
    dismiss("purchase_nothing_to_restore");
    EXPECT_TRUE(dialog<ModalProgressionShop>()) << "he reads it once";
    tapText("purchase_restore");
    run(11);
    tap("modalProgressionShop/close");
    tap("knobs/chat");
    run(12);
    EXPECT_TRUE(SharedChatClient::Singleton()->isVisible());
    tap("chatPanel/panel/close");
    dismiss("purchase_nothing_to_restore");
    tap("knobs/shop");
    openTab("tokens");
    tap("ChickletShopItem-12001/picture");
    look("what it holds");
}

TEST_F(ShopJourney, WithoutSalesItOpensOnTheTokensAndTheNextLobbyAsksForThem) {
    server.refuseNext("SalePackagesGet");
    begin("settled");
    tap("knobs/shop");
    look("tokens");
    EXPECT_TRUE(hasTile(12001));
    back();
    run(1);
    Helpers::reloadContext();
    run(5);
    tap("salesPlace/sales");
    EXPECT_TRUE(waitFor([&] { return dialog<ModalSalesCarousel>(); }));
}

TEST_F(ShopJourney, AStockUpWithADailyLimitShowsThatItIsSoldOut) {
    server.setDefinition("shop_items", 12060,
                         {{"categories", R"([{"shop_categories":[3],"slot":1,"stockup_num":0}])"}});
    server.setSetting("low_power_ups_threshold", 100);
    begin({.player = "settled", .rows = R"({"power_ups": {"1": {"amount": 0}, "3": {"amount": 99}}})"});
    EXPECT_TRUE(ModalShopStockupPowerupsIAP::HasLowPowerUps());
    server.setRow(me(), "power_ups", "3", {{"amount", 100}});
    send("Heartbeat");
    EXPECT_FALSE(ModalShopStockupPowerupsIAP::HasLowPowerUps());

    MonoModal::Make("modal_shop_stockup_power_ups_iap");
    look("one a day");
    tapBuy(12060);
    claim();
    MonoModal::Make("modal_shop_stockup_power_ups_iap");
    look("sold out");
    EXPECT_TRUE(shows("shop_sold_out"));
    EXPECT_TRUE(textAt("sold/time").starts_with("13h"));
}

TEST_F(ShopJourney, APromotionForViewersOfFilmsFollowsItsRequirement) {
    server.setSetting("ads_promo_req_with_webstore", R"([{"type": "cell", "rowSet": "currencies", "rowKey": "14",
                                                          "column": "amount", "operator": ">=", "target": 61}])");
    begin("settled");
    tap("knobs/shop");
    run(0.5);
    EXPECT_FALSE(Helpers::findByPath("adBanner"));
    send("ShopBuy", {{"id", 4}});
    run(0.5);
    EXPECT_TRUE(Helpers::findByPath("adBanner"));
}

class WebstoreJourney : public ShopJourney {
protected:
    static std::vector<Map> opened() { return ScriptedOutside::current()->calls("device", "openAddress"); }
};

TEST_F(WebstoreJourney, ItsGiftAndWhatWasOrderedThereArriveOnceWhenHeComesBack) {
    begin("settled");
    tap("knobs/shop");
    look("a gift is ready");
    EXPECT_TRUE(Helpers::findByPath("offers/filmDot"));
    EXPECT_TRUE(Helpers::findByPath("tabs/tokens/filmDot")) << "there is a film for it";
    EXPECT_FALSE(Helpers::findByPath("tabs/powers/filmDot"));
    tapText("button_show_me");
    look("web store");
    EXPECT_TRUE(shows("button_collect"));
    ASSERT_EQ(opened().size(), 1u);
    EXPECT_EQ(opened()[0]["address"].text(), "https://store.marigale.example/gift?player=" + Game::Me()->id().string());

    int64_t powerUps = storedPowerUps();
    tapTwice("shelf/webStoreGift(Clone)/collect");
    tap("shelf/ChickletShopItem-12001/buy");
    tapText("button_cancel");
    tap("shelf/ChickletShopItem-12001/buy");
    server.loseNextReply("WebstoreOrder");
    tapText("practice_purchase_buy");
    waitFor([] { return Helpers::findByPath("panel/packed")->scale() != Vec2{1, 1}; });  // it stands there already
    look("packed", 3);
    EXPECT_EQ(storedAmount(tokens), purse);
    back();
    claim();
    look("waiting", 1.5);
    EXPECT_EQ(storedAmount(tokens), purse + 100 + 12'000);
    EXPECT_EQ(storedPowerUps(), powerUps + 2 + 30);
    EXPECT_FALSE(shows("shop_gift_ready"));
    EXPECT_FALSE(Helpers::findByPath("offers/filmDot"));
    EXPECT_NE(send("WebstoreGift")["code"], Value(1));

    restart(day);
    EXPECT_EQ(storedAmount(tokens), purse + 100 + 12'000);
    tap("knobs/shop");
    run(1);
    EXPECT_TRUE(shows("shop_gift_ready"));

    tapText("button_show_me");
    cutConnection();
    tap("shelf/ChickletShopItem-12002/buy");
    tapText("practice_purchase_buy");
    run(1);
    restoreConnection();
    size_t before = server.commands("WebstoreOrder").size();
    restart();
    EXPECT_EQ(server.commands("WebstoreOrder").size(), before + 1) << "it was paid for when the game ended";

    tap("knobs/shop");
    tapText("button_show_me");
    tap("shelf/ChickletShopItem-12002/buy");
    server.refuseNext("WebstoreOrder");
    tapText("practice_purchase_buy");
    dismiss("purchase_failed");
    restart();
    EXPECT_EQ(server.commands("WebstoreOrder").size(), before + 3) << "and when the server had failed";
}

TEST_F(WebstoreJourney, WhatIsOnItsWayIsNeitherTakenNorPaidForAgain) {
    constexpr const char *gift = "shelf/webStoreGift(Clone)/collect", *offer = "shelf/ChickletShopItem-12001/buy";
    begin("settled");
    server.delayNextReply("WebstoreGift", 5);
    server.delayNextReply("WebstoreOrder", 5);
    tap("knobs/shop");
    tapText("button_show_me");
    tap(gift);
    tap(offer);
    tapText("practice_purchase_buy");
    for (int visit = 0; visit < 2; ++visit) {
        run(1);
        for (const char* button : {gift, offer})
            EXPECT_FALSE(Scene::current().find(button)->get<Button>()->answers()) << button;
        back();
        tapText("button_show_me");
    }
    run(10);
    look("packed");
    back();
    claim();
    EXPECT_EQ(storedAmount(tokens), purse + 100 + 12'000);
}

TEST_F(WebstoreJourney, OnlyAddressesOfTheWebOpen) {
    begin("settled");
    tap("knobs/shop");
    for (const char* address : {"file:///etc/passwd", "mailto:{0}@marigale.example", "market://{1}", "{1}",
                                "https://marigale.example/`reboot`", "https://marigale.example/\n{1}"}) {
        TypeSelect::Select("settings")->firstWhere("name", "webstore_live_link_formatter")->set("value", address);
        tap("foot/webstore");
        EXPECT_TRUE(opened().empty()) << address;
    }
}

TEST_F(WebstoreJourney, TheSettingsLookForWhatHasNotArrivedYet) {
    begin("settled");
    server.setRow(me(), "_web_orders", "a", {{"product", 12005}});
    server.setRow(me(), "_web_orders", "b", {{"product", 12011}});
    int wentOn = 0;
    server.refuseNext("WebstoreCheckForPurchase");
    Webstore::CheckForPurchase([&] { ++wentOn; }, false);
    dismiss("game_error");
    Webstore::CheckForPurchase([&] { ++wentOn; }, false);
    claim();
    Webstore::CheckForPurchase([&] { ++wentOn; }, false);
    dismiss("modal_settings_webstore_no_purchases_message");
    EXPECT_EQ(wentOn, 3);
    EXPECT_EQ(storedAmount(pink), 60 + 100);
    EXPECT_EQ(storedAmount(tokens), purse + 12'000 + vipThanks) << "the parcel that this product belongs to";
}

TEST_F(WebstoreJourney, WhatWasPaidForArrivesAlsoWhenTheWebStoreHasClosedSince) {
    server.setSetting("enable_webstore", 0);
    begin({.player = "settled", .rows = R"({"_web_orders": {"1": {"order": 1, "product": 12005}}})", .popUps = true});
    claim();
    EXPECT_EQ(storedAmount(pink), 60 + 100);
}
}  // namespace

#include "bingo/room/bingo_information.hpp"
#include "common/rules/payouts.hpp"
#include "data/types/type_select.hpp"
#include "display/connection/modal_connection_error.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/files/settings.hpp"
#include "engine/scene/scene.hpp"
#include "engine/services/scripted_outside.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/social/chat/shared_chat_client.hpp"
#include "features/store/cost/resolve_ml.hpp"
#include "features/store/offers/shop_item_button_machine.hpp"
#include "features/store/sales/sale_packages.hpp"
#include "features/store/stockup/modal_free_tokens.hpp"
#include "features/store/stockup/modal_shop_stockup1.hpp"
#include "framework/dialogs/find_dialog.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "lobby/pregame/dialogs/modal_progression_pre_game.hpp"
#include "net/pipeline/server_time.hpp"
#include "room/hall/modal_bingo_room.hpp"
#include "room/offers/modal_additional_daubs.hpp"
#include "services/ads/places/ad_placement.hpp"
#include "services/practice/practice_receipt.hpp"
#include "services/practice/practice_sheets.hpp"
#include "tests/journeys/support/buying_journey.hpp"

namespace {
class StoreJourney : public BuyingJourney {
protected:
    static constexpr int64_t hatful = 30'000;

    void openShelf() {
        tap("developer");
        tapText("Offers");
    }
    void beginAtTheShelf(const std::string& profile = {}) {
        begin({.player = "dev", .profile = profile});
        run(0.5);
        openShelf();
    }
    void payFor(const std::string& tile) {
        tap(tile + "/buy");
        tapText("practice_purchase_buy");
    }
    bool offered(const std::string& tile) {
        for (auto* buy : Scene::current().findComponents<ShopItemButtonMachine>())
            if (buy->object().parent()->name() == tile) return buy->object().get<Button>()->interactable();
        ADD_FAILURE() << "there is no " << tile;
        return false;
    }
    void chatWhileAPurchaseIsOnItsWay() {
        tap("knobs/shop");
        tap("tabs/powers/off");
        server.delayNextReply("ShopBuy", 4);
        tapBuy(7);
        back();
        run(1);
        tap("knobs/chat");
    }
    void leaveTheShopWhileTheStoreTakesItsTime() {
        begin({.player = "settled", .profile = "iphone-notch"});
        ScriptedOutside::current()->play({{"store", Map{{"buy", Map{}}}}});
        tap("knobs/shop");
        tap("tabs/tokens/off");
        tapBuy(12001);
        run(10);
        tap("modalProgressionShop/close");
    }
    static void storeSaysPaid(const char* product) {
        ScriptedOutside::current()->say(
            "store", "paid",
            Map{{"id", product}, {"transaction", product}, {"receipt", PracticeReceipt{product, product}.write()}});
    }
    size_t confirmations() { return ScriptedOutside::current()->calls("store", "confirm").size(); }
};

TEST_F(StoreJourney, APretendPurchaseIsPaidOnceAlsoWhenTappedTwiceAndItsReplyIsLost) {
    beginAtTheShelf();
    look("shelf");
    tap("item12003/buy");
    ASSERT_TRUE(waitFor([&] { return dialog<ModalPracticePurchase>(); }));
    film("sheet arrives", 0.7, 6);
    look("sheet");
    EXPECT_TRUE(shows("practice_stamp"));
    EXPECT_EQ(textAt("sheet/price"), "$4.99");

    server.loseNextReply("IAPProcess2");
    Vec2 pay = dialog()->object().child("sheet/pay")->worldPosition();
    robot.tapAt(pay);
    robot.tapAt(pay);
    ASSERT_TRUE(waitFor([&] { return dialog<ModalItemsReceived>(); }));
    look("received", 2);
    claim();
    EXPECT_EQ(server.commands("IAPInitiate").size(), 1u);
    EXPECT_EQ(confirmations(), 1u);
    EXPECT_TRUE(offered("item12003"));

    restart();
    run(4);
    EXPECT_TRUE(server.commands("IAPRestoreNative").empty());
    EXPECT_EQ(storedAmount(tokens), purse + hatful + vipThanks);
    EXPECT_EQ(stored("shop_items", "12003")["buys"], Value(1));
}

TEST_F(StoreJourney, ARefusalACancelAndAScreenSwitchCostNothingAndStrandNobody) {
    beginAtTheShelf();
    server.refuseNext("IAPInitiate");
    tap("item12003/buy");
    look("refused");
    dismiss("purchase_failed");

    tap("item12003/buy");
    server.delayNextReply("IAPAbort", 5);  // he need not wait for that
    tapText("button_cancel");
    robot.run(0.1);
    EXPECT_TRUE(offered("item12003")) << "also while the sheet leaves";
    run(1);
    EXPECT_FALSE(dialog<ModalMessage>()) << "he knows that he has not bought it";

    tap("item12003/buy");
    ASSERT_TRUE(waitFor([&] { return shows("practice_purchase_buy"); }, 2));
    look("before the back key");
    back();

    tap("item12003/buy");
    run(1);
    Game::loadContext("contextProgressionLobby");
    run(2);
    EXPECT_FALSE(dialog<ModalMessage>());
    EXPECT_EQ(server.commands("IAPAbort").size(), 4u);
    EXPECT_EQ(storedAmount(tokens), purse);

    openShelf();
    tap("item12003/buy");
    run(1);
    cutConnection();
    tapText("practice_purchase_buy");
    ASSERT_TRUE(waitFor([&] { return dialog<ModalConnectionError>(); }, 30));
    look("cut off");
    EXPECT_EQ(confirmations(), 0u);
    restoreConnection();
    tap("retry");
    claim();
    EXPECT_EQ(storedAmount(tokens), purse + hatful + vipThanks);

    server.refuseNext("IAPProcess2");
    payFor("item12001");
    dismiss("purchase_failed");
    EXPECT_EQ(confirmations(), 1u);
    restart();
    claim();
    EXPECT_EQ(storedAmount(tokens), purse + hatful + vipThanks + 5000) << "it came at the next start, as he was told";
}

TEST_F(StoreJourney, APaymentThatAnEarlierGameHasLeftUnconfirmedArrives) {
    begin("settled");
    Settings::current().set("practice_payments", R"({"t": "12001"})");
    Settings::current().flush();
    restart();
    claim();
    EXPECT_EQ(storedAmount(tokens), purse + 5000);
}

TEST_F(StoreJourney, TheSheetDoesNotFollowWhoHasLeftTheShop) {
    begin("settled");
    tap("knobs/shop");
    tap("tabs/tokens/off");
    server.delayNextReply("IAPInitiate", 4);
    tap("ChickletShopItem-29/buy");
    run(1);
    back();
    run(6);
    look("still in the lobby");
    EXPECT_FALSE(dialog());
    EXPECT_EQ(stored("_purchases", "1")["open"], Value(0)) << "the server hears that nothing will be paid";

    tap("knobs/shop");
    tap("tabs/tokens/off");
    server.refuseNext("IAPInitiate");
    server.delayNextReply("IAPInitiate", 4);
    tap("ChickletShopItem-29/buy");
    run(1);
    back();
    dismiss("purchase_failed");
}

TEST_F(StoreJourney, WhoHasLeftAndComesBackBeforeTheServerHasAnsweredCanBuy) {
    begin("settled");
    server.delayNextReply("IAPInitiate", 6);
    for (bool isBack : {false, true}) {
        tap("knobs/shop");
        tap("tabs/tokens/off");
        tapBuy(12001);
        run(1);
        if (!isBack) back();
    }
    ASSERT_TRUE(waitFor([&] { return shows("practice_purchase_buy"); }));
    tapText("practice_purchase_buy");
    claim();
    EXPECT_EQ(storedAmount(tokens), purse + 5000);
    EXPECT_EQ(stored("_purchases", "1")["open"], Value(0));
    EXPECT_EQ(stored("_purchases", "2")["paid"], Value(1));
}

TEST_F(StoreJourney, APurchaseThatTakesItsTimeIsNoFailure) {
    beginAtTheShelf();
    server.delayNextReply("IAPProcess2", 6);
    payFor("item12003");
    run(1);
    tap("item12001/buy");
    dismiss("purchase_on_its_way");
    claim();
    EXPECT_EQ(storedAmount(tokens), purse + hatful + vipThanks);
}

TEST_F(StoreJourney, WhileTheStoreTakesItsTimeHeCanLeaveAndHearsOfItLater) {
    leaveTheShopWhileTheStoreTakesItsTime();
    storeSaysPaid("12001");
    claim();
    EXPECT_EQ(storedAmount(tokens), purse + 5000);

    MonoModal::Make("modal_bingo_pass_shop_premium_v2");
    tap("passOffer/panel/buy");
    run(1);
    EXPECT_FALSE(Scene::current().find("passOffer/panel/buy")->get<Button>()->interactable()) << "it is on its way";
    tap("passOffer/panel/close");
    storeSaysPaid("12020");
    waitFor([&] { return dialog<ModalMessage>(); });
    look("the pass has arrived");
}

TEST_F(StoreJourney, APaymentThatAParentAllowsLaterIsForThePurchaseThatHeBeganThen) {
    begin({.player = "settled", .profile = "phone-android"});
    ScriptedOutside::current()->play({{"store", Map{{"buy", Map{}}}}});
    tap("knobs/shop");
    tap("tabs/tokens/off");
    for (const char* answer : {"Deferred", "UserCancelled"}) {
        tapBuy(12001);
        run(1);
        ScriptedOutside::current()->say("store", "notPaid", Map{{"id", "12001"}, {"reason", answer}});
        if (answer == std::string("Deferred")) dismiss("purchase_on_its_way");
        run(1);
    }
    Map payment = ScriptedOutside::current()->calls("store", "buy").front().copy();
    payment.set("transaction", "t");
    payment.set("receipt", PracticeReceipt{"12001", "t"}.write());
    ScriptedOutside::current()->say("store", "paid", payment);
    claim();
    EXPECT_EQ(stored("_purchases", "1")["paid"], Value(1)) << "the other may have had something else in it";
}

TEST_F(StoreJourney, WhatTheStoreSaysLateDoesNotDisturbHisRound) {
    for (bool isPaid : {false, true}) {
        leaveTheShopWhileTheStoreTakesItsTime();
        playStory({});
        isPaid ? storeSaysPaid("12001")
               : ScriptedOutside::current()->say("store", "notPaid", Map{{"id", "12001"}, {"reason", "Declined"}});
        run(3);
        look("the round goes on");
        EXPECT_FALSE(dialog()) << isPaid;
        ModalBingoRoom::current()->tapLeave();
        tapText("button_leave");
        claim();  // what the round owes him
        isPaid ? claim() : dismiss("purchase_failed");
    }
}

TEST_F(StoreJourney, WhatArrivesWhileTheCurtainFallsIsShownBehindIt) {
    begin("settled");
    openStory(3);
    tapLight(1);
    waitFor([] { return !ModalScreenTransition::isAway(); });
    storeSaysPaid("12001");
    waitFor([] { return Context::Get<BingoInformation>(); });
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    look("in the round", 2);
    claim();
    waitForPlay();
}

TEST_F(StoreJourney, WhatArrivesWhileHeWritesInTheChatIsShownWhenHeHasClosedIt) {
    begin("settled");
    auto writeMeanwhile = [&] {
        run(5);
        EXPECT_TRUE(SharedChatClient::Singleton()->isVisible());
        tap("chatPanel/panel/close");
        claim();
    };
    tap("knobs/chat");
    storeSaysPaid("12001");
    writeMeanwhile();

    chatWhileAPurchaseIsOnItsWay();
    writeMeanwhile();
}

TEST_F(StoreJourney, WhatArrivesWhileHeWritesIsNotShownOverTheCardsToWhichHeGoesOn) {
    begin("settled");
    chatWhileAPurchaseIsOnItsWay();
    run(5);
    playStory({.story = 3});
    EXPECT_FALSE(dialog());
    ModalBingoRoom::current()->tapLeave();
    tapText("button_leave");
    claim();  // what the round owes him
    claim();
}

TEST_F(StoreJourney, WhatArrivesDuringARoundIsShownInTheLobby) {
    begin("settled");
    openStory(3);
    tapLight(1);
    waitForPlay();
    storeSaysPaid("12001");
    run(3);
    EXPECT_FALSE(dialog());
    EXPECT_EQ(server.commands("IAPRestoreNative").size(), 1u);
    ModalBingoRoom::current()->tapLeave();
    tapText("button_leave");
    claim();  // what the round owes him
    claim();
}

class KilledJourney : public StoreJourney, public testing::WithParamInterface<const char*> {};

TEST_P(KilledJourney, BeforeTheServerHasTheReceiptOrAfterItThePurchaseIsPaidOnce) {
    beginAtTheShelf(GetParam());
    tap("sale12000/buy");
    run(1);
    cutConnection();
    tapText("practice_purchase_buy");
    run(1);
    restoreConnection();
    restart(minute);
    ASSERT_TRUE(waitFor([&] { return dialog<ModalItemsReceived>(); }));
    look("made good", 2);
    claim();
    tapText("button_continue");  // the parcel's dauber
    EXPECT_EQ(storedAmount(tokens), purse + 10'000);

    openShelf();
    run(1);
    EXPECT_FALSE(offered("sale12000"));
    server.delayNextReply("IAPProcess2", 5);
    payFor("item12003");
    run(1);
    restart(minute);
    claim();  // what he had not seen yet
    restart(minute);
    run(4);
    EXPECT_FALSE(dialog());
    EXPECT_EQ(server.commands("IAPRestoreNative").size(), 2u);
    EXPECT_EQ(storedAmount(tokens), purse + 10'000 + hatful + vipThanks);
}
INSTANTIATE_TEST_SUITE_P(On, KilledJourney,
                         testing::Values("desktop", "phone-android", "phone-amazon", "tablet", "web"));

TEST_F(StoreJourney, APassThatWasPaidForAsTheGameWasKilledIsNamedAtTheNextStart) {
    begin("settled");
    MonoModal::Make("modal_bingo_pass_shop_premium_v2");
    tap("passOffer/panel/buy");
    server.delayNextReply("IAPProcess2", 5);
    tapText("practice_purchase_buy");
    run(1);
    restart(minute);
    waitFor([&] { return dialog<ModalMessage>(); });
    look("arrived");
    tapText("okay");
    restart(minute);
    run(3);
    EXPECT_FALSE(dialog<ModalMessage>());
}

TEST_F(StoreJourney, TheWebPaysThroughTheSameSheet) {
    beginAtTheShelf("web");
    tap("item12001/buy");
    tapText("button_cancel");
    run(1);
    EXPECT_FALSE(dialog<ModalMessage>());
    payFor("item12001");
    claim();
    EXPECT_EQ(storedAmount(tokens), purse + 5000);
    EXPECT_FALSE(offered("item12050")) << "it has no advertisements";
}

TEST_F(StoreJourney, TheTinPaysOnEachOfSevenDays) {
    beginAtTheShelf();
    payFor("sale12003");
    claim();
    EXPECT_FALSE(offered("sale12003"));
    tapText("Instalments");
    run(1);
    EXPECT_TRUE(server.commands("SalePackagesClaim").empty());

    restart(day);
    EXPECT_EQ(storedAmount(tokens), purse + 2 * 3000) << "the lobby has claimed it";
}

TEST_F(StoreJourney, ASaleThatHasRunOutSaysSoAlsoWhenItIsForgotten) {
    begin("settled");
    run(1);
    auto offer = std::make_shared<ShopItem>(SalePackages::nextEndingSale());
    ServerTime::set(offer->endTime() + 1);
    SalePackages::salePackages();
    offer->buy({});
    dismiss("sale_expired");
}

TEST_F(StoreJourney, APaymentThatNoLogNamesIsRecoveredWithAnApologyAlsoOfWhatHasGoneOffSale) {
    server.setDefinition("iaps", 12001, {{"active", 0}});
    beginAtTheShelf();
    storeSaysPaid("12001");
    claim();
    EXPECT_EQ(storedAmount(tokens), purse + 5000);
    storeSaysPaid("12011");
    dismiss("missing_sales_packages");
    claim();
    EXPECT_EQ(storedAmount(tokens), purse + 5000 + 12'000);
    EXPECT_EQ(confirmations(), 2u);
    EXPECT_EQ(server.commands("SalePackagesRecover").size(), 1u);
}

TEST_F(StoreJourney, ACurrencyBuysOnceForTwoTapsAndTooLittleGetsAFriendlyWord) {
    beginAtTheShelf();
    auto offer = std::make_shared<ShopItem>(2);
    int bought = 0, failed = 0;
    for (int tap = 0; tap < 2; ++tap) offer->buy([&](auto&, auto&) { ++bought; }, [&] { ++failed; });
    offer->dispose();
    offer.reset();
    run(1);
    EXPECT_EQ(std::pair(bought, failed), std::pair(1, 1));
    EXPECT_EQ(storedAmount(pink), 15);

    tap("item3/buy");
    look("too few tickets");
    EXPECT_TRUE(dialog<ModalShopStockup1>());
    back();
    run(0.5);
    EXPECT_TRUE(offered("item3"));
    EXPECT_EQ(server.commands("ShopBuy").size(), 1u);

    server.setRow(me(), "currencies", "14", {{"amount", 0}});
    tap("item1/buy");
    dismiss("resolver_cannot_afford");
    EXPECT_EQ(storedAmount(tokens), purse + 5000);
}

TEST_F(StoreJourney, AnOfferThatWaitsForItsCurrencyIsBoughtOnce) {
    begin("broke");
    auto offer = std::make_shared<ShopItem>(3);
    int bought = 0;
    auto buy = [&] { offer->buy([&](auto&, auto&) { ++bought; }); };
    buy();
    Game::loadContext("contextProgressionLobby");  // takes the dialog, and with it that purchase
    run(2);

    buy();
    buy();
    EXPECT_EQ(MonoModal::OpenModals().size(), 1u);
    server.setRow(me(), "currencies", "14", {{"amount", 500}});
    send("Heartbeat");
    MonoModal::CloseAll();
    buy();
    run(2);
    EXPECT_EQ(bought, 1);
    EXPECT_EQ(storedAmount(pink), 500 - 160);
}

TEST_F(StoreJourney, TeaThatIsOnItsWayStaysInSightAndIsNotOfferedAgain) {
    begin("broke");
    server.delayNextReply("LoginRewardsGroupClaim2", 20);
    tapText("button_play");
    tapLight(1);
    tap("tray/take");
    for (int visit = 0; visit < 2; ++visit) {
        run(1);
        Object* take = Scene::current().find("tray/take");
        EXPECT_TRUE(take && !take->get<Button>()->answers());
        back();
        run(1);
        tapLight(1);
    }
    waitFor([&] { return dialog<ModalItemsReceived>(); }, 30);
    run(2);
    EXPECT_FALSE(shows("mission_claim_fail"));
    EXPECT_EQ(server.commands("LoginRewardsGroupClaim2").size(), 1u);
    waitFor([&] { return !dialog<ModalItemsReceived>(); });
    EXPECT_EQ(findDialog<ModalFreeTokens>()->rootCanvasGroup().alpha(), 0) << "it lights up once more";
}

TEST_F(StoreJourney, WhoCannotPayForARoundIsBackAtHisCards) {
    begin("broke");
    tapText("button_play");
    tapLight(1);
    look("what is free");
    ASSERT_TRUE(dialog<ModalFreeTokens>());
    tap("toShop/shop");
    look("out of tokens");
    ASSERT_TRUE(dialog<ModalShopStockup1>());
    auto own = [&](int64_t amount) {
        server.setRow(me(), "currencies", "27", {{"amount", amount}});
        send("Heartbeat");
    };
    own(5000);  // as when the reply to an earlier claim comes late
    back();
    look("back at the cards");
    EXPECT_TRUE(dialog<ModalProgressionPreGame>());

    own(100);
    tapLight(1);
    waitFor([&] { return storedAmount(tokens) >= 200; }, minute);  // it refills by itself
    back();
    run(3);
    EXPECT_TRUE(dialog<ModalProgressionPreGame>());
    EXPECT_TRUE(server.commands("BingoGameBegin").empty());

    server.setRow(me(), "currencies", "27", {{"amount", 0}});
    send("Heartbeat");
    tapLight(1);
    server.setRow(me(), "currencies", "27", {{"amount", 1000}});
    send("Heartbeat");
    back();
    run(3);
    EXPECT_TRUE(server.commands("BingoGameBegin").empty()) << "he has got something, and left all the same";

    for (bool inShop : {false, true})
        for (bool inView : {false, true}) {
            own(0);
            tapLight(1);
            if (inShop) tap("toShop/shop");
            run(1);
            inView ? run(10 * minute) : pass(10 * minute);
            EXPECT_TRUE(waitFor([&] { return dialog<ModalProgressionPreGame>(); })) << "he lacks nothing any more";
        }
}

TEST_F(StoreJourney, AFreeGiftMayPayForTheRound) {
    begin("broke");
    tapText("button_play");
    tapLight(1);
    int64_t lastRefill = ServerTime::Now() - 60;  // the next one comes with the gift
    server.setRow(me(), "_refills", "27", {{"full_at", lastRefill}});
    server.setRow(me(), "currencies", "27", {{"sync_last", lastRefill}});
    tap("tray/take");
    waitForPlay();
    EXPECT_TRUE(server.commands("ShopBuy").empty());
}

TEST_F(StoreJourney, WhoCannotPayForMoreDaubsIsBackAtTheOffer) {
    begin({.player = "dev", .rows = R"({"currencies": {"14": {"amount": 0}}})"});
    startRound({.cards = 2, .light = 3});
    playUntil([&] { return dialog<ModalAdditionalDaubs>() && dialog<ModalAdditionalDaubs>()->introComplete(); },
              Hands::Daubs);
    run(10);
    for (int tickets : {0, 100}) {
        tap("use");
        look("no tickets", 30);
        server.setRow(me(), "currencies", "14", {{"amount", tickets}});
        send("Heartbeat");
        back();
        run(tickets ? 8 : 0.5);
        EXPECT_TRUE(*ModalAdditionalDaubs::AddtionalDaubsActive)
            << "its time has stood still, and begins anew once he has the tickets";
    }
    playToTheEnd();
}

TEST_F(StoreJourney, AFilmBeforeARoundLeadsOnToItWhenItIsSwitchedOn) {
    begin("settled");
    TypeSelect::Select("settings", 592)->set("value", 0);
    TypeSelect::Select("ad_placements", 15)->set("active", 1);
    tapText("button_play");
    tapLight(1);
    look("film");
    EXPECT_FALSE(shows("practice_film_reward"));
    EXPECT_TRUE(server.commands("BingoGameBegin").empty());
    back();
    waitForPlay();
}

TEST_F(StoreJourney, ADeveloperCanDoWithoutTheFilm) {
    begin({.player = "dev", .rows = R"({"personal": {"": {"dev_fake_ads": 1}}})"});
    openShelf();
    tap("item12050/buy");
    look("fake");
    dismiss("Ad Driver - Ad Played: rewarded");
    claim();
    EXPECT_EQ(storedAmount(tokens), purse + 300);
}

TEST_F(StoreJourney, TheResolverCallsBackByTheCurrency) {
    begin({.player = "broke", .rows = R"({"users": {"": {"alliance": 0}}})"});
    // What is open, and after closing it all, who was called.
    auto resolve = [&](const char* rowSet, int key, int amount, const Text& shop = {}, const Text& item = {}) {
        std::string diary;
        auto called = std::make_shared<std::string>();
        ResolveML(
            Helpers::CreatePayoutZML(rowSet, key, ">=", amount), [called] { *called += "success"; },
            [called] { *called += "fail"; }, shop, item);
        run(0.5);
        for (auto& open : MonoModal::OpenModals()) diary += open->type()->getString("key").string() + " ";
        MonoModal::CloseAll();
        run(0.5);
        return diary + *called;
    };
    EXPECT_EQ(resolve("currencies", 13, 999), "fail") << "members of a club buy these";
    EXPECT_EQ(resolve("currencies", 14, 999), "modal_shop_stockup_pink_tickets fail");
    EXPECT_EQ(resolve("currencies", 13, 999, "modal_shop_stockup_power_ups"), "modal_shop_stockup_power_ups fail");
    EXPECT_EQ(resolve("currencies", 14, 999, "modal_shop_stockup_power_ups", "modal_sale_basket"),
              "modal_sale_basket fail");
    EXPECT_EQ(resolve("currencies", 1, 999), "modal_message modal_message fail");
    EXPECT_EQ(resolve("currencies", 4, 999), "modal_message fail");
    EXPECT_EQ(resolve("currencies", 27, 0), "fail");
    EXPECT_EQ(resolve("power_ups", 1, 999), "");
}

TEST_F(StoreJourney, AFilmThatCannotBeShownSaysSo) {
    beginAtTheShelf();
    tap("item12050/buy");
    run(1);
    ScriptedOutside::current()->say("ads", "notShown", Map{{"kind", "rewarded"}, {"unit", "rewarded"}, {"code", 7}});
    run(1);
    MonoModal::OpenModals().front()->close();
    look("no film");
    dismiss("ad_not_working");
}

class FilmJourney : public StoreJourney, public testing::WithParamInterface<const char*> {};

TEST_P(FilmJourney, OnlyAFilmThatIsWatchedToItsEndPaysAndThreeADay) {
    beginAtTheShelf(GetParam());
    tap("item12050/buy");
    look("film", 2.6);
    EXPECT_TRUE(shows("practice_film_text"));
    tap("sheet/close");
    run(1);
    EXPECT_TRUE(server.commands("VideoAdsWatched").empty());

    server.refuseNext("VideoAdsWatched");
    tap("item12050/buy");
    film("counting", 5.4, 12);
    dismiss();
    EXPECT_EQ(storedAmount(tokens), purse);

    server.loseNextReply("VideoAdsWatched");
    for (int watched = 0; watched < 3; ++watched) {
        tap("item12050/buy");
        claim();
    }
    EXPECT_EQ(storedAmount(tokens), purse + 900);
    EXPECT_FALSE(offered("item12050"));
    EXPECT_TRUE(offered("item12051"));
    EXPECT_EQ(stored("_ad_revenue", "3")["shows"], Value(5));

    tap("item12051/buy");
    run(3);
    restart(day);
    EXPECT_TRUE(stored("ad_placements", "5")["used_today"].none());
    EXPECT_TRUE(AdPlayer::IsAdPlacementAvaliable(3));
}
INSTANTIATE_TEST_SUITE_P(On, FilmJourney, testing::Values("desktop", "iphone-notch"));
}  // namespace

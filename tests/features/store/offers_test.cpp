/*
 * Checks the store from shop rows to paid-out purchases, against a scripted phone store, social
 * network and game server. The fixture fills the type tables and the player; tests then add rows,
 * change the player's own columns and run frames so that requests and answers get through.
 * Callbacks write words with tell and take returns them in order, so one string shows both what
 * happened and when.
 */
#include "engine/platform/profile.hpp"
#include "engine/services/scripted_outside.hpp"
#include "features/store/model/shop.hpp"
#include "features/store/offers/shop_data.hpp"
#include "features/store/purchase/canvas_payments.hpp"
#include "features/store/purchase/publishing_iap.hpp"
#include "features/store/sales/sale_packages.hpp"
#include "features/store/stockup/modal_shop_stockup1.hpp"
#include "net/pipeline/server_time.hpp"
#include "tests/net/server_test.hpp"

using testing::ElementsAre;

namespace {
// The same list serves as requirement, cost, payout and worth. As a requirement it asks for at
// least the amount in row 14 of the currencies.
List pinkTickets(int amount) {
    return {Map{{"type", "cell"},
                {"rowSet", "currencies"},
                {"rowKey", "14"},
                {"column", "amount"},
                {"operator", ">="},
                {"target", amount}}};
}

class OffersTest : public ServerTest {
protected:
    OffersTest() {
        auto& server = TabulonAuthorityServer::Singleton();
        server.addDef("user", *read(R"({"users":[],"personal":[],"currencies":["type"],"shop_items":["type"],
                                        "iaps":["type"],"sale_packages":["type"]})")
                                   .ifMap());
        Game::setMe(server.get<User>("7"));
        Config::setBatchServerRequests(false);
        setting("disable_shop_item_failure_message", "1");
        TypeSelect::Singleton().register_("shop_items", TypeTable::make("shop_items"));
        // Products 1 and 2 share a package, and the empty one of 3 makes buying it invalid.
        // Product 2 has a value of 0, so its discount has nothing to be measured against.
        TypeSelect::Singleton().register_("iaps", TypeTable::make("iaps", *read(R"({
            "1": {"id": 1, "active": 1, "name": "a", "payout": "[]", "price_usd": 4.99, "value_usd": 9.99, "play_package": "a"},
            "2": {"id": 2, "active": 1, "name": "b", "payout": "[]", "price_usd": 19.99, "value_usd": 0, "play_package": "a"},
            "3": {"id": 3, "active": 1, "price_usd": 1, "value_usd": 1, "play_package": ""}})")
                                                                               .ifMap()));
    }

    // The given columns replace the defaults. Adding an id again replaces its row for items made
    // afterwards, which lets a loop reuse id 1 with other columns.
    ShopItemPtr item(int id, const Map& columns = {}) {
        Map row{{"id", id}, {"active", 1}, {"max_buys", -1}, {"pricing", "ZML"}, {"cost", "[]"}, {"payout", "[]"}};
        for (auto& [column, value] : columns) row.set(column, value);
        TypeSelect::Singleton().append("shop_items", {{std::to_string(id), row}});
        return std::make_shared<ShopItem>(id);
    }
    TabulonRowPtr mine(const char* set, int id) { return (*Game::Me())[set]->getOrCreate(id); }

    // A phone whose store sells product 1.
    void openStore(bool ready = true) {
        // The shop kind, the answer and the product facts must be in place before Initialize. Its
        // callback also runs when the store is not ready.
        PlatformProfile::current().shop = PlatformProfile::Shop::Google;
        outside.answerNext("store", "start", Map{{"ready", ready}});
        outside.setFact("store", "products", read(R"({
            "1": {"available": true, "price": 5.5, "priceText": "5,50 €", "currency": "EUR", "storeId": "a"},
            "2": {"available": false}})"));
        PublishingIAP::Initialize([this] { tell("opened"); });
    }
    void storePaid(const char* id, const char* transaction) {
        outside.say("store", "paid", Map{{"id", id}, {"transaction", transaction}, {"receipt", transaction}});
    }

    // Turns the course of a purchase into words in the test's log. It holds a reference to the
    // test and so must not be called after the test has gone.
    struct Buyer : IIAPDelegate {
        explicit Buyer(OffersTest& of) : test(of) {}
        void onRefused() override {}
        void onFailedToInitialize() override { test.tell("no store"); }
        void onInvalidProduct() override { test.tell("invalid"); }
        void onNotInitialized() override { test.tell("too early"); }
        void onProductNotAvailable() override { test.tell("unavailable"); }
        void onTranscationAlreadyInProgress() override { test.tell("busy"); }
        void onTransactionPending() override { test.tell("pending"); }
        void onTransactionFailed(const Text& reason) override { test.tell(reason.string()); }
        void onServerSuccess(const ServerRequest&, const Value&) override { test.tell("paid out"); }
        void onServerFailed(const ServerRequest&) override { test.tell("refused"); }
        void onTranscationEnd() override { test.tell("end"); }
        OffersTest& test;
    };
    void purchase(int id) { PublishingIAP::Purchase(id, std::make_shared<Buyer>(*this)); }

    void fetchSales(const std::string& sales) {
        answer = [sales](const Map&) { return R"({"code":1,"sales":[)" + sales + "]}"; };
        // Adding SalePackages to an object starts the fetch, so the answer has to be set before
        // it.
        Object::make("lobby").add<SalePackages>();
        frames(5);
    }
    template <class Things>
    static std::vector<int32_t> ids(const Things& things) {
        std::vector<int32_t> all;
        for (auto& thing : things) all.push_back(thing->id());
        return all;
    }

    ScriptedOutside& outside = *ScriptedOutside::current();
};

TEST_F(OffersTest, AnOfferFollowsItsBuysAndItsRequirement) {
    ShopItemPtr offer = item(1, {{"max_buys", 2}, {"req_ml", pinkTickets(5)}});
    offer->onUpdateAvailablilty.add([&] { tell(offer->available() ? "on" : "off"); });
    offer->activateListeners();
    mine("currencies", 14)->set("amount", 5);
    frames(2);
    // The 5 tickets have met the requirement and switched the offer on. One buy leaves it on, the
    // second reaches max_buys and switches it off, and the third changes nothing, so nothing is
    // told.
    for (int buys : {1, 2, 3}) mine("shop_items", 1)->set("buys", buys);
    EXPECT_EQ(take(), "on off ");
    EXPECT_EQ(item(2, {{"pricing", 9}})->offeringType(), ShopItem::ItemType::None);
    EXPECT_TRUE(item(2, {{"pricing", 9}})->payout()->tokens().empty());
    EXPECT_EQ(item(3, {{"pricing", "2"}, {"iap", 1}})->price(), "$4.99");
}

TEST_F(OffersTest, ADiscountComesFromTheWorth) {
    // A cost of 150 against a worth of 200 saves 50, which is 25%. A worth of 0 must give 0% and
    // not a division by zero.
    for (auto [worth, shown] : {std::pair{200, "25%"}, {0, "0%"}}) {
        Map content = item(1, {{"cost", pinkTickets(150)}, {"display_content", Map{{"value", pinkTickets(worth)}}}})
                          ->displayContent();
        EXPECT_EQ(content["discountAmount"], Value(shown));
        EXPECT_EQ(content["discount"], Value(worth > 0));
    }
    EXPECT_EQ(PublishingIAP::DiscountPercent(1), 50);
    EXPECT_EQ(PublishingIAP::DiscountPercent(2), 0);
}

TEST_F(OffersTest, AFailureMayBeAnsweredWithAnotherTry) {
    int code = 0;
    answer = [&](const Map&) { return "{\"code\":" + std::to_string(code++) + "}"; };
    ShopItemPtr offer = item(1);
    // The first answer has code 0 and fails, the next has code 1. The failure callback buys the
    // same item again, so the item must be free for a new purchase by then.
    offer->buy({}, [&] { offer->buy([&](auto&, auto&) { tell("bought"); }); });
    frames(10);
    EXPECT_EQ(take(), "bought ");
}

TEST_F(OffersTest, ShopDataNamesItemsAndCategories) {
    item(4, {{"category", 2}, {"priority", -1}});
    item(5, {{"category", 2}, {"max_buys", 0}});
    item(6, {{"category", 2}, {"active", 0}});
    item(20, {{"priority", 5}});
    item(30, {{"priority", 10}});
    // Listed items come before those of the category. Item 5 is kept although its max_buys is 0,
    // while the inactive item 6 is left out.
    EXPECT_THAT(ids(Helpers::ParseShopData({{"_shop_items", List{20}}, {"_shop_categories", List{2}}})),
                ElementsAre(20, 4, 5));
    // This reading drops item 5, keeps 20 twice and orders by priority, with -1 ahead of 10 and 5.
    // Text in place of a list or number gives no items.
    EXPECT_THAT(
        ids(Helpers::ParseShopData1({{"shop_items", List{20, 20}}, {"shop_item", 30}, {"shop_categories", List{2}}})),
        ElementsAre(4, 30, 20, 20));
    EXPECT_TRUE(Helpers::ParseShopData1({{"shop_items", "x"}, {"shop_item", "y"}}).empty());
}

TEST_F(OffersTest, TheStoreSellsOneThingAtATimeAndHearsLastThatItIsDone) {
    openStore();
    // No frame has run since openStore, so the store has not answered and "too early" is written
    // before "opened".
    purchase(1);
    frames(2);
    EXPECT_EQ(Json::write(outside.calls("store", "start")[0]["products"]), R"([{"id":"1","google":"a"},{"id":"2"}])");
    EXPECT_EQ(PublishingIAP::FormattedPrice(1, PublishingIAP::PriceType::Charged), "5,50 €");
    // 9.98 is twice the listed 4.99, so it is shown as twice the store's 5.50.
    EXPECT_EQ(PublishingIAP::LocalizedValue(1, 9.98f), "11.00 €");

    storePaid("9", "unknown");
    frames(2);
    // Product 3 has no package, 2 is unavailable in the store, the first 1 starts and the second 1
    // finds it busy.
    for (int product : {3, 2, 1, 1}) purchase(product);
    frames(5);
    EXPECT_EQ(PublishingIAP::FormattedPrice(1, PublishingIAP::PriceType::Charged), "5,50 €") << "also when it is busy";
    // Telling the number of confirmations during the request shows the order: the server is asked
    // about the first payment while none is confirmed, and about the second after one.
    answer = [&](const Map&) {
        tell("confirmed " + std::to_string(outside.calls("store", "confirm").size()));
        return R"({"code":1})";
    };
    outside.say("store", "notPaid", Map{{"id", "2"}, {"reason", "a parent has refused an earlier one"}});
    // The repeated "first" is not sent to the server again, and "second" finds no waiting buyer,
    // so "paid out end" appears once.
    for (const char* payment : {"first", "second", "first"}) storePaid("1", payment);
    frames(20);
    EXPECT_EQ(take(), "too early opened invalid unavailable busy confirmed 0 paid out end confirmed 1 ");
    EXPECT_EQ(commands(), "IAPInitiate IAPProcess2 IAPRestoreNative");
}

TEST_F(OffersTest, TheStoreKeepsAPaymentUntilTheServerHasJudgedIt) {
    openStore();
    frames(2);
    take();
    // The codes 1, -1 and -2 lead to a confirmation, while 0 and -7 leave the payment with the
    // store. This must hold with and without a purchase under way.
    for (bool bought : {false, true})
        for (int code : {0, -7, 1, -1, -2}) {
            // IAPInitiate is answered with 1 so that the purchase can start; the code under test
            // goes to the later request. It is held by reference, so the frames must run in the
            // same turn of the loop.
            answer = [&](const Map& post) {
                return "{\"code\":" + std::to_string(post["c"] == Value("IAPInitiate") ? 1 : code) + "}";
            };
            if (bought) purchase(1);
            frames(5);
            storePaid("1", std::to_string(code).c_str());
            frames(10);
        }
    std::string confirmed;
    for (const Map& payment : outside.calls("store", "confirm"))
        confirmed += std::string(payment["transaction"].text()) + " ";
    EXPECT_EQ(confirmed, "1 -1 -2 1 -1 -2 ");
}

TEST_F(OffersTest, AStoreThatFailedToOpenSaysSo) {
    openStore(false);
    frames(2);
    purchase(1);
    EXPECT_EQ(take(), "opened no store ");
}

TEST_F(OffersTest, ARestoreEndsWithOrWithoutPurchases) {
    openStore();
    frames(2);
    // A payment reported before the restore makes it "found". Without one, a restore that is done
    // means "nothing" and one that is not done means "failed".
    for (std::string what : {"nothing", "failed", "found"}) {
        if (what == "found") storePaid("1", "old");
        outside.answerNext("store", "restore", Map{{"done", what != "failed"}});
        PublishingIAP::RestoreIOS([&](PublishingIAP::Restored result) {
            tell(result == PublishingIAP::Restored::Something ? "found"
                 : result == PublishingIAP::Restored::Failed  ? "failed"
                                                              : "nothing");
        });
        frames(10);
    }
    EXPECT_EQ(take(), "opened nothing failed found ");
    EXPECT_EQ(commands(), "ErrorLog IAPRestore");
}

TEST_F(OffersTest, TheCanvasMayTakeItsTime) {
    PlatformProfile::current().shop = PlatformProfile::Shop::Canvas;
    // An unknown status ends the purchase as an error. After "initiated" the buyer hears
    // "pending", and "end" waits for the payment event below.
    for (const char* status : {"puzzled", "initiated"}) {
        outside.answerNext("social", "pay", Map{{"status", status}});
        purchase(1);
        frames(15);
    }
    outside.say("social", "payment", Map{{"status", "completed"}});
    frames(10);
    EXPECT_EQ(take(), "Transaction Error end pending paid out end ");
}

TEST_F(OffersTest, ACanvasPaymentMayOutlastTheGame) {
    PlatformProfile::current().shop = PlatformProfile::Shop::Canvas;
    outside.answerNext("social", "pay", Map{{"status", "initiated"}, {"payment_id", "p"}});
    purchase(1);
    frames(15);
    take();
    auto startAgain = [&](const Value& network) {
        outside.answerNext("social", "get", network);
        CanvasPayments::resume([&](const Value& payment) {
            tell("paid " + std::string(payment["id"].text()) + " by " + std::string(payment["player"].text()));
        });
        frames(3);
        return take();
    };
    // Nothing is told while the payment is merely initiated. Once completed, it is told again at
    // later starts even without a new status, and still under player 7 when 8 is playing.
    // Forgetting the transaction ends this.
    EXPECT_EQ(startAgain(Map{{"status", "initiated"}}), "");
    EXPECT_EQ(startAgain(Map{{"status", "completed"}, {"payment_id", "p"}}), "paid 1 by 7 ");
    EXPECT_EQ(startAgain({}), "paid 1 by 7 ") << "until the server has judged it";
    Game::setMe(TabulonAuthorityServer::Singleton().get<User>("8"));
    EXPECT_EQ(startAgain({}), "paid 1 by 7 ");
    CanvasPayments::forget(Map{{"transaction", "p"}});
    EXPECT_EQ(startAgain({}), "");
}

TEST_F(OffersTest, SalesAreSortedAndExpire) {
    setting("sale_cooldown_time", "600");
    ServerTime::set(1000);
    fetchSales(R"({"id":1,"priority":5,"end_time":1300,"max_buys":-1,"pricing":"IAP","cost":1,"value":10},
                  {"id":2,"priority":9,"end_time":1100,"max_buys":-1,"pricing":"IAP","cost":1,"value":0},
                  {"id":3,"priority":5,"end_time":-1,"max_buys":-1,"pricing":"IAP","cost":2,"value":80,"cooldown":900})");
    EXPECT_THAT(ids(SalePackages::salePackagesSorted()), ElementsAre(2, 3, 1));
    EXPECT_EQ(SalePackages::nextEndingSale()->id(), 2);
    EXPECT_EQ(SalePackages::SortForFeatureSale()->discount(), 0);
    EXPECT_EQ(SalePackages::SortForAnchorSale()->id(), 3);
    EXPECT_EQ(SalePackages::SortForFeatureSale({{7}})->id(), 3) << "the dear bargain, when no theme fits";
    EXPECT_EQ(SalePackages::getSpecificSale(1)->valueUSD(), "$10.99 USD");

    mine("sale_packages", 1)->set("buy_time", 1000);
    EXPECT_TRUE(SalePackages::getSpecificSale(1)->isAvailable()) << "it has no cooldown";

    // Bought at 800 with a cooldown of 900, sale 3 stays closed up to and including 1700. Sale 2
    // ended at 1100 and stays listed for the 600 of sale_cooldown_time, also through 1700. At 1701
    // sale 3 is active and sale 2 is gone, while sale 1, which ended at 1300, is still listed.
    mine("sale_packages", 3)->set("buy_time", 800);
    ServerTime::set(1300);
    fetchSales("");
    EXPECT_EQ(commands(), "SalePackagesGet");
    ServerTime::set(1700);
    EXPECT_THAT(ids(SalePackages::salePackages()), ElementsAre(1, 2, 3));
    EXPECT_TRUE(SalePackages::activeSalePackages().empty());
    ServerTime::set(1701);
    EXPECT_THAT(ids(SalePackages::salePackages()), ElementsAre(1, 3));
    EXPECT_THAT(ids(SalePackages::activeSalePackages()), ElementsAre(3));
}

TEST_F(OffersTest, TheStockUpIsTheFirstThatLeavesMoreThanIsAsked) {
    mine("currencies", 14)->set("amount", 30);
    std::vector<ShopItemPtr> packs{item(1, {{"payout", pinkTickets(500)}, {"active", 0}}),
                                   item(2, {{"payout", pinkTickets(70)}}), item(3, {{"payout", pinkTickets(75)}})};
    // With 30 in hand, pack 2 leads to 100 and pack 3 to 105. For 99 pack 2 is enough, but 100
    // must be exceeded, so pack 3 is chosen. Nothing gets past 200, and then the first active pack
    // is taken.
    for (auto [asked, chosen] : {std::pair{99, 2}, {100, 3}, {200, 2}})
        EXPECT_EQ(ModalShopStockup1::FindClosestItem(packs, TabulonML::Make(pinkTickets(asked)).get())->id(), chosen)
            << asked;
    EXPECT_EQ(ModalShopStockup1::FindClosestItem(packs, nullptr)->id(), 2);
    EXPECT_FALSE(ModalShopStockup1::FindClosestItem({packs[0]}, nullptr));
}

TEST_F(OffersTest, AShopCountsWhatCanBeHadOnceForEachChange) {
    item(1, {{"shop", 5}, {"sort_order", 2}, {"max_buys", 1}});
    item(2, {{"shop", 5}, {"sort_order", 1}, {"max_buys", 1}});
    item(3, {{"shop", 6}});
    Shop shop(5, true);
    shop.activateEvents();
    std::vector<int32_t> counts;
    shop.onItemsUpdated.add([&] { counts.push_back(shop.availableItems()); });
    ASSERT_EQ(shop.shopItems().size(), 2u);
    EXPECT_EQ(shop.shopItems().front()->id(), 2);

    // This uses up item 1, which leaves one available and causes one update. After dispose, the
    // buy of item 2 is not heard.
    mine("shop_items", 1)->set("buys", 1);
    shop.dispose();
    mine("shop_items", 2)->set("buys", 1);
    EXPECT_THAT(counts, ElementsAre(1));
}

TEST_F(OffersTest, ACategoryTellsWhenItOpensAndCloses) {
    ShopCategory category(item(1, {{"req_ml", pinkTickets(5)}})->type());
    category.onUpdateAvailable.add([&](ShopCategory& changed) { tell(changed.isAvailable() ? "open" : "shut"); });
    for (int twice = 0; twice < 2; ++twice) category.enableListeners();
    // 4 is too few, 5 opens, 6 changes nothing and 0 shuts. The -1 marks the dispose, after which
    // 9 is not heard. Listeners enabled twice must still tell each change once.
    for (int tickets : {4, 5, 6, 0, -1, 9}) {
        tickets < 0 ? category.dispose() : void(mine("currencies", 14)->set("amount", tickets));
        frames(2);
    }
    EXPECT_EQ(take(), "open shut ");

    std::vector<int32_t> delivered;
    ShopUE loader({{"shop_items", List{1}}}, [&](auto& items) { delivered = ids(items); });
    EXPECT_THAT(delivered, ElementsAre(1));
    EXPECT_EQ(loader.itemsMax(), -1);
}
}  // namespace

#include "server/definitions/schedule.hpp"
#include "services/practice/practice_receipt.hpp"
#include "tests/server/post_test.hpp"

namespace {
struct ShopTest : PostTest {
    static constexpr double day = 86400;

    int64_t initiate(const char* product, const char* wish = "{}") {
        return code({{"c", "IAPInitiate"}, {"typeId", product}, {"params", wish}});
    }
    int64_t redeem(const char* product, const Text& receipt) {
        return code({{"c", "IAPProcess2"}, {"typeId", product}, {"payload", receipt}, {"distro", "Dev"}});
    }
    int64_t pay(const char* product, const Text& transaction) {
        return redeem(product, PracticeReceipt{product, transaction}.write());
    }
    int64_t watch(const char* placement) { return code({{"c", "VideoAdsWatched"}, {"placementId", placement}}); }
};

TEST_F(ShopTest, AReceiptPaysOnceForOneProductAndOnePlayer) {
    double before = tokens();
    std::string cheap = PracticeReceipt{"12001", "t"}.write().string(), forged = cheap;
    forged.replace(forged.find("12001"), 5, "12004");
    for (const std::string& receipt : {cheap, forged, std::string(), std::string(R"({"Store":"fake"})")})
        EXPECT_EQ(redeem("12004", receipt), -1) << receipt;

    EXPECT_EQ(redeem("12001", cheap), 1);
    EXPECT_EQ(redeem("12001", cheap), -2);
    EXPECT_EQ(tokens(), before + tokensIn("iaps", "12001"));

    give("users", "", R"({"dev":1})");
    EXPECT_EQ(redeem("12001", R"({"Store":"fake"})"), 1);
    restart();
    signIn("another");
    EXPECT_EQ(redeem("12001", cheap), -2);
}

TEST_F(ShopTest, WhatSomebodyElseHandsInForHimComesNowAndTurnsNothingBack) {
    const Map trayGift{{"c", "LoginRewardsGroupClaim2"}, {"row_id", "20"}};
    auto asked = static_cast<int64_t>(Clock::current().utc());
    Clock::current().advance(60);
    ASSERT_EQ(code(trayGift), 1);
    double before = tokens();
    std::string his = credential;
    signIn("somebody else");
    const Text receipt = PracticeReceipt{"12001", "t"}.write();
    const Map payment{
        {"c", "IAPRestoreNative"}, {"typeId", "12001"}, {"payload", receipt}, {"distro", "Dev"}, {"buyer", "1"}};
    EXPECT_EQ(post(payment, std::to_string(asked) + "-late")["code"], Value(1));
    credential = his;
    double paid = tokensIn("iaps", "12001");
    EXPECT_EQ(tokens(), before + paid);
    EXPECT_NE(code(trayGift), 1) << "he has had it";
    EXPECT_EQ(post({{"c", "SeasonRewardsClaim"}})["payout"][0]["target"].number(), paid) << "the lobby tells him";
    EXPECT_EQ(tokens(), before + paid);
}

TEST_F(ShopTest, PurchasesRaiseTheVipLevel) {
    game->definitions().change("iaps", "12004", {{"price_usd", 10}});
    give("users", "", R"({"level": 2})");
    EXPECT_EQ(code({{"c", "VipLevelUp"}}), 0);
    for (const char* purchase : {"first", "second"}) ASSERT_EQ(pay("12004", purchase), 1);
    for (int64_t answer : {1, 1, 0}) EXPECT_EQ(code({{"c", "VipLevelUp"}}), answer) << "400 points are two levels";
    auto dailyGift = [&] {
        double before = tokens();
        EXPECT_EQ(code({{"c", "LoginRewardsGroupClaim2"}, {"row_id", "8"}}), 1);
        return tokens() - before;
    };
    double raised = dailyGift();

    Clock::current().advance(31 * day);
    signIn("lamp");
    EXPECT_LT(dailyGift(), raised) << "a month after the last purchase";
    Clock::current().advance(day);
    ASSERT_EQ(pay("12001", "third"), 1);
    EXPECT_EQ(dailyGift(), raised) << "any purchase brings it back";
}

TEST_F(ShopTest, NothingIsHadAnotherWayThanItsPrice) {
    for (const char* item : {"12004", "12050", "125"}) EXPECT_EQ(code({{"c", "ShopBuy"}, {"id", item}}), 0) << item;
    EXPECT_EQ(code({{"c", "SalePackagesBuy"}, {"salePackageId", "12000"}}), 0);
    EXPECT_EQ(initiate("12010", R"({"salePackageId":12001})"), 0) << "the basket for the price of the parcel";
    EXPECT_EQ(initiate("12001", R"({"shopItemId":12004})"), 0);
    EXPECT_EQ(initiate("12021"), 0) << "the Salon Pass before its level";
    EXPECT_EQ(code({{"c", "VideoAdsWatched"}, {"placementId", "3"}, {"shopItemId", "12004"}}), 0);
    EXPECT_EQ(code({{"c", "SalePackagesRecover"}}), 0);

    EXPECT_EQ(initiate("12010", R"({"salePackageId":12000})"), 1);
    EXPECT_EQ(pay("12010", "t"), 1);
    Clock::current().advance(5);
    EXPECT_EQ(initiate("12010", R"({"salePackageId":12000})"), 0) << "once";
}

TEST_F(ShopTest, SuppliesAreSoldUntilTheLastRoomIsFurnished) {
    const Map crate{{"c", "ShopBuy"}, {"id", "11"}};
    give("users", "", R"({"level":12})");
    EXPECT_EQ(code(crate), 1);
    give("crafting_recipes", "1015", R"({"type":1015,"crafts":1})");
    EXPECT_EQ(code(crate), 0);
}

TEST_F(ShopTest, EachWeekHasASaleThatIsHonouredAfterItsEnd) {
    std::set<int64_t> seen;
    for (int week = 0; week < 10; ++week) {
        const Value reply = post({{"c", "SalePackagesGet"}});
        ASSERT_EQ(reply["sales"].ifList()->size(), 5u);
        const Value& sale = reply["sales"][4];
        seen.insert(sale["id"].integer());
        std::string id = std::to_string(sale["id"].integer()), product = std::to_string(sale["cost"].integer());
        Map buy{{"c", "SalePackagesBuy"}, {"salePackageId", id}};
        bool money = sale["pricing"].text() == "IAP";
        EXPECT_EQ(money ? initiate(product.c_str(), ("{\"salePackageId\":" + id + "}").c_str()) : code(buy), 1) << id;

        Clock::current().advance(7 * day);
        signIn("lamp");
        EXPECT_EQ(money ? pay(product.c_str(), id.c_str()) : code(buy), money ? 1 : 0) << id;
        EXPECT_EQ(row("sale_packages", id.c_str())["buys"], Value(1)) << id;
    }
    EXPECT_EQ(seen.size(), 10u);
}

TEST_F(ShopTest, APaymentThatComesAfterAllBringsTheSaleThatWasChosenOnce) {
    Value sale = post({{"c", "SalePackagesGet"}})["sales"][4];
    std::string id = std::to_string(sale["id"].integer()), product = std::to_string(sale["cost"].integer());
    ASSERT_EQ(initiate(product.c_str(), ("{\"salePackageId\":" + id + "}").c_str()), 1);
    ASSERT_EQ(code({{"c", "IAPAbort"}, {"typeId", product}, {"logId", "1"}}), 1);
    for (const char* transaction : {"late", "unasked"}) {
        EXPECT_EQ(pay(product.c_str(), transaction), 1);
        EXPECT_EQ(row("sale_packages", id.c_str())["buys"], Value(1)) << transaction;
    }
    EXPECT_EQ(code({{"c", "SalePackagesRecover"}}), 1);
}

TEST_F(ShopTest, EachPaymentBringsWhatWasOnSaleWhenItWasBegunOrItsWorth) {
    double before = tokens();
    for (const char* wish : {R"({"salePackageId":12107})", R"({"salePackageId":12001})", R"({"salePackageId":12107})"})
        ASSERT_EQ(initiate("12011", wish), 1);
    ASSERT_EQ(code({{"c", "IAPAbort"}, {"typeId", "12011"}, {"logId", "1"}}), 1);
    double parcel = tokensIn("_sale_packages", "12107"), basket = tokensIn("_sale_packages", "12001");
    for (auto [transaction, brought] : {std::pair{"a", parcel}, {"b", basket}, {"c", parcel}, {"d", 0.0}}) {
        ASSERT_EQ(pay("12011", transaction), 1);
        EXPECT_EQ(tokens(), before += brought) << transaction;
    }

    give("users", "", R"({"level":12})");
    for (int device = 0; device < 2; ++device) ASSERT_EQ(initiate("12020"), 1);
    for (const char* device : {"phone", "tablet"}) ASSERT_EQ(pay("12020", device), 1);
    EXPECT_EQ(row("currencies", "201")["pass"], Value(1));
    EXPECT_EQ(tokens(), before + tokensIn("iaps", "12020", "instead"));
}

// Seven days of the Rainy Day Tin and of the Lantern Pass, whose first is paid at once.
TEST_F(ShopTest, WhatComesDayByDayComesTogetherAfterAnAbsenceAndIsLaidByAtItsEnd) {
    initiate("12013", R"({"salePackageId":12003})");
    pay("12013", "tin");
    pay("12040", "lantern");
    const Map tin{{"c", "SalePackagesClaim"}, {"salePackageId", "12003"}};
    const Map lantern{{"c", "LoginRewardsGroupClaim2"}, {"row_id", "21"}};
    const Map leftBehind{{"c", "SeasonRewardsClaim"}};
    EXPECT_EQ(code(tin), 0);
    EXPECT_EQ(code(lantern), 1);
    double before = tokens(), oneDay = tokensIn("_sale_packages", "12003") + tokensIn("login_rewards", "21");
    for (auto [daysAway, isOver, paidSoFar] : {std::tuple{1, false, 1}, {3, false, 4}, {30, true, 6}}) {
        Clock::current().advance(daysAway * day);
        signIn("lamp");
        for (const Map& claim : {tin, lantern}) EXPECT_EQ(code(claim) == 1, !isOver) << daysAway;
        for (const Map& claim : {tin, lantern}) EXPECT_NE(code(claim), 1) << daysAway;
        EXPECT_EQ(code(leftBehind), isOver);
        EXPECT_EQ(tokens(), before + paidSoFar * oneDay);
    }
}

TEST_F(ShopTest, InstalmentsStayAsTheyWereSoldWhenTheirSaleIsClosedAndChanged) {
    const char* tin = R"({"salePackageId":12003})";
    double before = tokens(), oneDay = tokensIn("_sale_packages", "12003");
    initiate("12013", tin);
    pay("12013", "tin");
    game->definitions().change("_sale_packages", "12003", {{"active", 0}, {"payout", List()}});
    EXPECT_EQ(initiate("12013", tin), 0);
    Clock::current().advance(day - 3600);  // tomorrow he looks in a little earlier
    signIn("lamp");
    EXPECT_EQ(code({{"c", "SalePackagesClaim"}, {"salePackageId", "12003"}}), 1);
    EXPECT_EQ(tokens(), before + 2 * oneDay);
    game->definitions().change("_sale_packages", "12003", {{"claim_frequency", 0}});
    Clock::current().advance(8 * day);
    EXPECT_EQ(pay("12013", "a tin whose row is not finished"), 1);
}

TEST_F(ShopTest, APaymentBringsWhatWasShownWhenItWasBegunWhateverIsChangedMeanwhile) {
    double before = tokens(), shown = tokensIn("iaps", "12001") + tokensIn("_sale_packages", "12001");
    ASSERT_EQ(initiate("12001"), 1);
    ASSERT_EQ(initiate("12011", R"({"salePackageId":12001})"), 1);
    for (auto [table, id] : {std::pair{"iaps", "12001"}, {"_sale_packages", "12001"}})
        game->definitions().change(table, id, {{"payout", R"([])"}});
    for (const char* product : {"12001", "12011"}) EXPECT_EQ(pay(product, product), 1);
    EXPECT_EQ(tokens(), before + shown);

    before = tokens(), shown = tokensIn("_sale_packages", "12003");
    ASSERT_EQ(initiate("12013", R"({"salePackageId":12003})"), 1);
    game->definitions().change("_sale_packages", "12003", {{"claim_count", 1}, {"claim_frequency", 0}});
    EXPECT_EQ(pay("12013", "all of its days"), 1);
    Clock::current().advance(3 * day);
    signIn("lamp");
    EXPECT_EQ(code({{"c", "SalePackagesClaim"}, {"salePackageId", "12003"}}), 1);
    EXPECT_EQ(tokens(), before + 4 * shown);

    before = tokens(), shown = tokensIn("_sale_packages", "12000");
    const Text receipt = PracticeReceipt{"12010", "on the web"}.write();
    ASSERT_EQ(code({{"c", "WebstoreOrder"}, {"typeId", "12010"}, {"payload", receipt}, {"distro", "Dev"}}), 1);
    game->definitions().change("_sale_packages", "12000", {{"cost", 12011}});
    EXPECT_EQ(code({{"c", "WebstoreCheckForPurchase"}}), 1);
    EXPECT_EQ(tokens(), before + shown) << "it has another price by now";

    give("feature_unlocks", "9", R"({"type":9,"unlocked":1})");
    ASSERT_EQ(initiate("12042"), 1);
    game->definitions().change("iaps", "12042", {{"days", 7}});
    ASSERT_EQ(pay("12042", "a month"), 1);
    Value month = row("login_reward_groups_2", "21");
    EXPECT_EQ(month["end_time"].integer() - month["start_time"].integer(), 30 * 86400);
}

TEST_F(ShopTest, WhatIsLeftOfInstalmentsComesAtOnceWhenTheirSaleIsBoughtAgainAndIsAnotherByNow) {
    const char* tin = R"({"salePackageId":12003})";
    double before = tokens(), oneDay = tokensIn("_sale_packages", "12003");
    ASSERT_EQ(initiate("12013", tin), 1);
    ASSERT_EQ(pay("12013", "seven days"), 1);
    const char* fewer = R"([{"type": "cell", "rowSet": "currencies", "rowKey": "27", "column": "amount",
        "operator": "+=", "target": 500}])";
    for (auto& [change, sum] : {std::pair(Map{{"payout", fewer}, {"cooldown", 0}}, 7 * oneDay + 500),
                                {Map{{"claim_count", 1}, {"claim_frequency", 0}}, 7 * oneDay + 8 * 500}}) {
        game->definitions().change("_sale_packages", "12003", change);
        Clock::current().advance(5);
        ASSERT_EQ(initiate("12013", tin), 1);
        ASSERT_EQ(pay("12013", std::to_string(sum)), 1);
        EXPECT_EQ(code({{"c", "SeasonRewardsClaim"}}), 1);
        EXPECT_EQ(tokens(), before + sum);
    }
}

TEST_F(ShopTest, AnOrderOfAnOlderServerThatNamesNoPayoutBringsWhatThereIsNow) {
    double before = tokens();
    give("_purchases", "1", R"({"log":1,"product":12001,"open":1})");
    give("_web_orders", "1", R"({"order":1,"product":12011})");
    EXPECT_EQ(pay("12001", "t"), 1);
    EXPECT_EQ(code({{"c", "WebstoreCheckForPurchase"}}), 1);
    EXPECT_EQ(tokens(), before + tokensIn("iaps", "12001") + tokensIn("_sale_packages", "12001"));
}

TEST_F(ShopTest, TwoPaymentsForInstalmentsBringThemAll) {
    double before = tokens();
    for (const char* transaction : {"first", "second"}) ASSERT_EQ(pay("12013", transaction), 1);
    for (int today = 0; today < 16; ++today, Clock::current().advance(day)) {
        signIn("lamp");
        if (today == 0 || today == 3) EXPECT_EQ(code({{"c", "SalePackagesRecover"}}), 1);
        code({{"c", "SalePackagesClaim"}, {"salePackageId", "12003"}});
    }
    EXPECT_EQ(tokens(), before + 2 * 7 * tokensIn("_sale_packages", "12003"));
}

TEST_F(ShopTest, PassesOpenTheirRows) {
    give("users", "", R"({"level":12})");
    give("feature_unlocks", "9", R"({"type":9,"unlocked":1})");
    for (const char* product : {"12020", "12022"}) {
        EXPECT_EQ(initiate(product), 1);
        EXPECT_EQ(pay(product, product), 1);
        EXPECT_EQ(initiate(product), 0) << product;
    }
    EXPECT_EQ(row("event_seasons", "1")["has_pass"], Value(1));
    EXPECT_EQ(row("event_seasons", "1")["has_bundle_pass"], Value(1));

    pay("12040", "week");
    pay("12041", "fortnight");
    Value lantern = row("login_reward_groups_2", "21");
    EXPECT_EQ(lantern["end_time"].number() - lantern["start_time"].number(), 21 * day);

    double before = tokens();
    for (int today = 0; today < 23; ++today, Clock::current().advance(day))
        EXPECT_EQ(code({{"c", "LoginRewardsGroupClaim2"}, {"row_id", "21"}}) == 1, today <= 20) << today;
    EXPECT_EQ(tokens(), before + 21 * tokensIn("login_rewards", "21"));
}

TEST_F(ShopTest, APassIsForTheSeasonInWhichItWasBegunAndForTheNextUntilItHasBroughtHalfOfItsSteps) {
    const struct {
        const char *product, *rowSet, *row, *column, *points;
        int thread;
    } passes[] = {{"12020", "currencies", "201", "pass", "201", 6},
                  {"12021", "event_seasons", "1", "has_pass", "202", 7},
                  {"12022", "event_seasons", "1", "has_bundle_pass", "202", 7}};
    enum When { Before, Between, After };
    const struct {
        When paid;
        int reached;
        bool isThere, instead;
    } cases[] = {{Before, 0, true, false},
                 {Before, 300, true, false},
                 {Before, 300, false, false},
                 {Between, 0, false, true},
                 {After, 0, true, false}};

    give("users", "", R"({"level":12})");
    int purchases = 0;
    auto sync = [&] { return signIn("lamp"), tokens(); };
    for (const auto& pass : passes)
        for (const auto& one : cases) {
            SCOPED_TRACE(std::string(pass.product) + " case " + std::to_string(&one - cases));
            auto now = static_cast<int64_t>(Clock::current().utc());
            Value season = Timetable::current(game->definitions(), pass.thread, now);
            Clock::current().advance(season["end_time"].number() - static_cast<double>(now) - 30);
            sync();
            change(pass.rowSet, pass.row, {{"pass", 0}, {"has_pass", 0}, {"has_bundle_pass", 0}});
            change("currencies", pass.points, {{"amount", one.reached}});

            auto begin = [&] { EXPECT_EQ(initiate(pass.product), 1); };
            auto finish = [&] { EXPECT_EQ(pay(pass.product, std::to_string(++purchases).c_str()), 1); };
            if (one.paid != After) begin();
            if (one.paid == Before) finish();
            Clock::current().advance(60);
            double before = sync();
            if (one.paid == After) begin();
            if (one.paid != Before) finish();
            EXPECT_EQ(row(pass.rowSet, pass.row)[pass.column].integer(), one.isThere);
            EXPECT_EQ(tokens(), before + (one.instead ? tokensIn("iaps", pass.product, "instead") : 0));
        }
}

TEST_F(ShopTest, EachDayOfALanternBringsWhatItWasBoughtAs) {
    for (const char* light : {"9", "10"}) give("feature_unlocks", light, R"({"unlocked":1})");
    pay("12043", "a week of the higher");
    pay("12040", "a week of the lower");
    pay("12043", "another of the higher");
    for (int today = 0; today < 23; ++today, Clock::current().advance(day))
        for (auto [tier, first, last] : {std::tuple{"22", 0, 13}, {"21", 14, 20}})
            EXPECT_EQ(code({{"c", "LoginRewardsGroupClaim2"}, {"row_id", tier}}) == 1, first <= today && today <= last)
                << tier << " on day " << today;
}

TEST_F(ShopTest, FilmsKeepTheirCaps) {
    give("currencies", "27", R"({"amount":0})");
    double before = tokens();
    for (int expected : {1, 1, 1, 0}) EXPECT_EQ(watch("3"), expected);
    EXPECT_EQ(tokens(), before + 3 * tokensIn("ad_placements", "3"));
    for (int expected : {1, 0}) EXPECT_EQ(watch("8"), expected);
    for (const char* placement : {"15", "17", "99"}) EXPECT_EQ(watch(placement), 0) << placement;
    Clock::current().advance(day);
    signIn("lamp");
    EXPECT_EQ(watch("3"), 1);
}
}  // namespace

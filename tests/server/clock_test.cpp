#include "server/definitions/schedule.hpp"
#include "services/practice/practice_receipt.hpp"
#include "tests/server/post_test.hpp"

using testing::Each;
using testing::ElementsAre;
using testing::Ne;

namespace {
struct ServerClockTest : PostTest {
    static constexpr double day = 86400, anEmptyBattery = 100;
    static constexpr int lanternPass = 21;

    void setComputer(double utc) { Clock::current().advance(utc - Clock::current().deviceUtc()); }
    void become(const char* device, const char* player) {
        signIn(device);
        game->store().objects.save({"user", player}, {"users", "", R"({"level": 12})"});
    }
    void buy(const char* product) {
        Text receipt = PracticeReceipt{product, product}.write();
        EXPECT_EQ(code({{"c", "IAPProcess2"}, {"typeId", product}, {"payload", receipt}, {"distro", "Dev"}}), 1);
    }
    int64_t claimGift(int group) { return code({{"c", "LoginRewardsGroupClaim2"}, {"row_id", group}}); }
    // The tray's gift, the wheel's and the web store's.
    std::vector<int64_t> visit() {
        post({{"c", "MissionsSync"}});
        Value spin = post({{"c", "DailySpinBegin"}, {"wheelId", "1"}})["payout_id"];
        return {claimGift(20), code({{"c", "DailySpinPay"}, {"payoutId", spin}, {"wasAdView", "0"}}),
                code({{"c", "WebstoreGift"}})};
    }
    int64_t time() { return post({{"c", "Heartbeat"}})["time"].integer(); }
};
}  // namespace

TEST_F(ServerClockTest, GoesOnFromWhatWasStoredWhileTheComputersIsBehind) {
    become("lamp", "1");
    buy("12020");
    buy("12040");
    EXPECT_EQ(claimGift(lanternPass), 1);
    EXPECT_THAT(visit(), ElementsAre(1, 1, 1));
    double before = Clock::current().deviceUtc();
    for (bool fromAnOldServer : {false, true}) {
        if (fromAnOldServer) game->store().database.query("DELETE FROM rows WHERE row_set = '_clock'").run();
        setComputer(anEmptyBattery);
        restart();
        EXPECT_EQ(time(), before);
        EXPECT_THAT(visit(), Each(Ne(1))) << "the same day";
    }
    Clock::current().advance(2 * day);
    EXPECT_EQ(time(), before + 2 * day) << "nobody believes in 1970";
    EXPECT_THAT(visit(), ElementsAre(1, 1, 1));

    setComputer(before + 3 * day);
    EXPECT_EQ(time(), before + 3 * day);
    EXPECT_THAT(visit(), ElementsAre(1, 1, 1));
    EXPECT_EQ(claimGift(lanternPass), 1);
    EXPECT_EQ(told(post({{"c", "GetMe"}}), "currencies", "201")["pass"], Value(1));
}

TEST_F(ServerClockTest, ADayBeforeHeCameBringsNobodyAGift) {
    become("newcomer", "2");
    int gifts = 0;
    for (int ago = 7; ago >= 0; --ago) {
        std::string sent = std::to_string(static_cast<int64_t>(Clock::current().utc() - ago * day)) + "-1";
        Map claim{{"c", "LoginRewardsGroupClaim2"}, {"row_id", 20}, {"batches", R"([{"c": "BingoGameDataLog"}])"}};
        gifts += post(claim, sent)["code"] == Value(1);
    }
    EXPECT_EQ(gifts, 1);
}

TEST_F(ServerClockTest, FollowsAClockThatStaysBehindForADayAndPutsRightWhatLiesInTheFuture) {
    Clock::current().advance(400 * day);
    become("newcomer", "2");
    EXPECT_EQ(code({{"c", "AlliancesJoin"}, {"allianceId", 9001}}), 1);
    EXPECT_THAT(visit(), ElementsAre(1, 1, 1));
    buy("12020");
    buy("12040");
    EXPECT_EQ(claimGift(lanternPass), 1);
    double ahead = Clock::current().deviceUtc();
    Clock::current().advance(-400 * day);
    EXPECT_EQ(time(), ahead);
    EXPECT_THAT(visit(), Each(Ne(1)));
    Clock::current().advance(60);
    EXPECT_EQ(time(), ahead + 60);
    restart();
    Clock::current().advance(day);
    EXPECT_EQ(time(), ahead + 60 - 399 * day);
    EXPECT_THAT(visit(), ElementsAre(1, 1, 1));
    EXPECT_THAT(visit(), Each(Ne(1)));

    Value all = post({{"c", "GetMe"}});
    EXPECT_EQ(told(all, "currencies", "201")["pass"], Value(1));
    EXPECT_LE(told(all, "members", "2")["joined"].integer(), time()) << "or the others' calls would not count for him";
    for (const Value& each : *all["ins"].ifList())
        if (each["meta"]["row_set"].text() == "missions" && each["data"]["active"] == Value(1))
            EXPECT_LE(each["data"]["expiration_time"].integer(), time() + 7 * day);
    int gifts = 0;
    for (int today = 0; today < 10; ++today, Clock::current().advance(day)) gifts += claimGift(lanternPass) == 1;
    EXPECT_EQ(gifts, 7);
}

TEST_F(ServerClockTest, WhatAClockThatWasAheadForOneVisitHasCutShortGoesOnWithAllThatWasPaidFor) {
    struct Season {
        std::string id;
        Value item;
    };
    auto running = [&](int thread) {
        Value item = Timetable::current(game->definitions(), thread, time());
        return Season{std::to_string(item["id"].integer()), item};
    };
    auto begin = [&] {
        Season event = running(2), rooms = running(7);
        std::string type = std::to_string(event.item["type_id"].integer());
        const Value& track = game->definitions().rows("lo_reward_milestones")[type]["reward_milestone"];
        post({{"c", "LiveOpsResetMilestone"}, {"schedulerId", event.id}, {"rewardMilestoneId", track}});
        post({{"c", "LiveOpsResetProgressCrafting"}, {"schedulerId", rooms.id}, {"loProgCraftingId", "1"}});
    };
    auto earn = [&] {
        for (const char* points : {"25", "201", "202"}) change("currencies", points, {{"amount", 70}});
    };
    auto roomsAreOpen = [&] {
        const Value mine = row("scheduler_data", running(7).id.c_str());
        return mine["has_reset"].integer() == 1 && mine["has_ended"].integer() == 0;
    };
    auto opensPaidRows = [&] {
        for (const char* track : {"13075", "13210", "266"})
            EXPECT_EQ(code({{"c", "RewardMilestonesClaim"}, {"rewardMilestoneType", track}, {"claimTarget", "70"}}), 1)
                << track;
        EXPECT_TRUE(roomsAreOpen());
    };

    become("lamp", "1");
    begin();
    for (const char* product : {"12020", "12021", "12037"}) buy(product);
    earn();
    opensPaidRows();
    Clock::current().advance(14 * day);
    signIn("lamp");
    begin();
    Clock::current().advance(-13 * day);
    restart();
    signIn("lamp");
    Clock::current().advance(day + 60);
    signIn("lamp");
    begin();
    earn();
    opensPaidRows();
    Clock::current().advance(14 * day);
    signIn("lamp");
    begin();
    EXPECT_TRUE(roomsAreOpen()) << "when their next season has really come";
}

#include "tests/server/post_test.hpp"

namespace {
struct ContestsTest : PostTest {
    void hold(int64_t player, int points) {
        Map row{{"type", 11}, {"amount", points}};
        game->store().objects.save({"user", std::to_string(player)}, {"currencies", "11", Json::write(row)});
    }
    Value score(int64_t player, int points) {
        hold(player, points);
        return post({{"c", "DailyTournamentScoring"}, {"points", "999999"}});
    }
    static Map doubling(const char* points) { return {{"c", "DailyTournamentPointsDoubled"}, {"points", points}}; }
};
}  // namespace

TEST_F(ContestsTest, TheClimbListsThoseWhomHeHasPassedBetweenItsTwoMarks) {
    score(1, 9'000);
    signIn("candle");
    Value first = score(2, 5'000);
    Value second = score(2, 9'000);
    EXPECT_EQ(second["myRankPrev"], first["myRankAfter"]);
    EXPECT_EQ(second["myScoreAfter"], Value(14'000));
    int64_t passed = second["myRankPrev"].integer() - second["myRankAfter"].integer();
    ASSERT_TRUE(10 < passed && passed <= 20) << passed << ": both ends of the climb meet";

    int64_t rank = second["people"][0]["rank"].integer();
    Value leaders = post({{"c", "DailyTournamentInfo"}, {"userId", "2"}})["leaders"];
    for (const Value& person : *second["people"].ifList()) {
        if (const Value& leader = leaders[static_cast<size_t>(rank - 1)]; !person["userid"].none() && !leader.none())
            EXPECT_EQ(person["userid"], leader["userid"]);
        if (!person["mePrev"].none())
            EXPECT_EQ(rank - 1, second["myRankPrev"].integer());
        else
            EXPECT_EQ(person["meAfter"].none() ? person["rank"] : second["myRankAfter"], Value(rank++));
    }
}

TEST_F(ContestsTest, ThePointsThatAreSaidToBeMissingReachTheNextTier) {
    Value low = score(1, 100);
    ASSERT_EQ(low["next_tier_id"], Value(2));
    int missing = static_cast<int>(low["nextTierScore"].integer());
    EXPECT_GT(score(1, missing - 2)["rank_percent"].integer(), 25);
    EXPECT_LE(score(1, 2)["rank_percent"].integer(), 25);
}

TEST_F(ContestsTest, PlayersWithEqualScoresKeepTheirOrder) {
    score(1, 900'000);
    signIn("candle");
    EXPECT_EQ(score(2, 900'000)["myRankAfter"], Value(2));
    Value ahead = score(2, 1);
    EXPECT_EQ(ahead["myRankAfter"], Value(1));
    EXPECT_EQ(ahead["players"], Value(122));
}

TEST_F(ContestsTest, OnlyAFilmDoublesAndOnlyWhatHeHolds) {
    hold(1, 120);
    EXPECT_EQ(code(doubling("120")), 0);
    EXPECT_EQ(code({{"c", "VideoAdsWatched"}, {"placementId", "4"}}), 0) << "a newcomer is offered none";
    Map user = *told(post({{"c", "GetMe"}}), "users").ifMap();
    user.set("level", 3);
    game->store().objects.save({"user", "1"}, {"users", "", Json::write(user)});
    ASSERT_EQ(code({{"c", "VideoAdsWatched"}, {"placementId", "4"}}), 1);
    for (const char* claimed : {"121", "-5"}) EXPECT_EQ(code(doubling(claimed)), 0);
    EXPECT_EQ(post(doubling("120"))["tourneyPoints"], Value(120));
    EXPECT_EQ(code(doubling("120")), 0);
    EXPECT_EQ(post({{"c", "DailyTournamentScoring"}})["myScoreAfter"], Value(240));
    ASSERT_EQ(code({{"c", "VideoAdsWatched"}, {"placementId", "4"}}), 1);
    EXPECT_EQ(code(doubling("241")), 0);
    EXPECT_EQ(post(doubling("240"))["tourneyPoints"], Value(240)) << "also what has just been counted";
}

TEST_F(ContestsTest, AClockThatIsSetBackBringsNoSecondPrize) {
    constexpr double day = 86400;
    for (int64_t paid : {1, 0}) {
        score(1, 500);
        Clock::current().advance(day);
        EXPECT_EQ(code({{"c", "DailyTournamentPayTier"}}), paid);
        Clock::current().advance(-2 * day);
        post({{"c", "Heartbeat"}});
        Clock::current().advance(day);  // and stays so until it is believed
    }
}

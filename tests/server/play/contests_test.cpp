#include <cmath>

#include "tests/server/post_test.hpp"

namespace {
struct ContestsTest : PostTest {
    void hold(int64_t player, int points, int64_t won = 0) {
        Map row{{"type", 11}, {"amount", points}, {"last_won", won}};
        game->store().objects.save({"user", std::to_string(player)}, {"currencies", "11", Json::write(row)});
    }
    Value score(int64_t player, int points) {
        hold(player, points);
        return post({{"c", "DailyTournamentScoring"}, {"points", "999999"}});
    }
    // A minute before it he has 500 points and wins 300 more, which his game has not handed in a minute after it.
    void holdOver(int64_t midnight) {
        Clock::current().useFake(static_cast<double>(midnight - 60));
        game->beginNewPlayersAs("settled");
        signIn("late");
        score(2, 500);
        hold(2, 300, midnight - 60);
        Clock::current().advance(120);
    }
    Value league() {
        Value joins = post({{"c", "TournamentsSync"}})["joins"], found;
        for (const Value& join : *joins.ifList())
            if (int64_t turn = join["tournament_id"].integer(); turn / 1'000'000 == 2)
                found = post({{"c", "TournamentsInfo"}, {"tournament_id", turn}});
        return found;
    }
    static Map doubling(const char* points) { return {{"c", "DailyTournamentPointsDoubled"}, {"points", points}}; }
};
}  // namespace

TEST_F(ContestsTest, TheClimbListsThoseWhomHeHasPassedBetweenItsTwoMarks) {
    score(1, 300);
    signIn("candle");
    Value first = score(2, 200);
    Value second = score(2, 200);
    EXPECT_EQ(second["myRankPrev"], first["myRankAfter"]);
    EXPECT_EQ(second["myScoreAfter"], Value(400));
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

TEST_F(ContestsTest, SealsAndRibbonsAreForThoseWhoHavePoints) {
    constexpr int64_t aDay = 86400, early = 1800;
    Clock::current().useFake(
        static_cast<double>((static_cast<int64_t>(Clock::current().utc()) / aDay + 1) * aDay + early));
    Value today;
    Value running = post({{"c", "TournamentsSync"}})["tournaments"];
    for (const Value& one : *running.ifList())
        if (one["type"] == Value(1)) today = one["id"];
    Value leaders = post({{"c", "DailyTournamentRankHistoric"}, {"tournament_id", today}})["leaders"];
    ASSERT_GT(leaders[0]["score"].integer(), 0);
    EXPECT_EQ(leaders[0]["best"], Value("r1"));
    const Value& last = leaders.ifList()->items().back();
    ASSERT_EQ(last["score"], Value(0));
    EXPECT_TRUE(last["best"].none());
}

TEST_F(ContestsTest, TheFirstPlacePaysBestAlsoEarlyInTheDay) {
    constexpr int64_t aDay = 86400, early = 1800;
    Clock::current().useFake(
        static_cast<double>((static_cast<int64_t>(Clock::current().utc()) / aDay + 1) * aDay + early));
    Value scored = score(1, 900'000);
    EXPECT_EQ(scored["next_tier_id"], Value(0));
    EXPECT_EQ(scored["rank_percent"], Value(1)) << "his game finds the tier by it";
    Value leaders = post({{"c", "DailyTournamentInfo"}, {"userId", "1"}})["leaders"];
    EXPECT_EQ(leaders[0]["tier_up_id"], Value(1));
    EXPECT_GT(leaders[1]["tier_down_id"].integer(), 1);
}

TEST_F(ContestsTest, ThePointsThatAreSaidToBeMissingReachTheNextTier) {
    Value low = score(1, 100);
    ASSERT_EQ(low["next_tier_id"], Value(3));
    int missing = static_cast<int>(low["nextTierScore"].integer());
    EXPECT_GT(score(1, missing - 2)["rank_percent"].integer(), 50);
    EXPECT_LE(score(1, 2)["rank_percent"].integer(), 50);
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
    EXPECT_EQ(code(doubling("120")), 0) << "these were doubled before";
    post({{"c", "DailyTournamentScoring"}});
    score(1, 50);
    EXPECT_EQ(code(doubling("51")), 0);
    EXPECT_EQ(post(doubling("50"))["tourneyPoints"], Value(50)) << "also what has just been counted";
}

// One plays a single round a day, one ten minutes, one an hour.
TEST_F(ContestsTest, TheNeighboursKeepStepWithWhoeverPlays) {
    constexpr double dayLong = 86400, mondayEvening = 20836.95 * dayLong;
    game->beginNewPlayersAs("settled");
    int64_t player = 1;
    for (int usual : {400, 6'000, 90'000}) {
        SCOPED_TRACE(usual);
        Clock::current().useFake(mondayEvening + static_cast<double>(player) * 28 * dayLong);
        signIn(std::to_string(usual).c_str());
        ++player;
        int victories = 0, rises = 0;
        for (int day = 0; day < 28; ++day) {
            score(player, usual * (60 + 9 * (day * 7 % 10)) / 100);
            Value today = post({{"c", "DailyTournamentInfo"}, {"userId", player}});
            victories += today["rank"] == Value(1);
            std::map<std::string, Value> scores;
            for (const Value& line : *today["leaders"].ifList())
                scores[std::string(line["userid"].text())] = line["score"];
            if (day % 7 == 0) {
                int compared = 0;
                const Value week = league();
                for (const Value& line : *week["leaders"].ifList())
                    if (auto same = scores.find(std::to_string(line["object_id"].integer())); same != scores.end()) {
                        EXPECT_EQ(same->second, line["score"]) << "both have just begun";
                        ++compared;
                    }
                EXPECT_GT(compared, 1);
            }
            if (day % 7 == 6) rises += league()["me"]["rank"].integer() <= 5;
            Clock::current().advance(dayLong);
        }
        EXPECT_TRUE(2 <= victories && victories <= 14) << victories << " of 28 days";
        EXPECT_GE(rises, 1);
    }
}

// Who plays soon after midnight, or at the week's beginning, does not win by that.
TEST_F(ContestsTest, OthersOvertakeHimWhileTheDayOrTheWeekLastsButNotInHisSleep) {
    constexpr double anHour = 3600, aMonth = 28 * 24 * anHour, monday = 20836 * 24 * anHour;
    game->beginNewPlayersAs("settled");
    int64_t player = 1;
    for (double beforeMonday : {3., 10., 23.5, 6 * 24 + 3.}) {
        SCOPED_TRACE(beforeMonday);
        Clock::current().useFake(monday + static_cast<double>(player) * aMonth - beforeMonday * anHour);
        signIn(std::to_string(beforeMonday).c_str());
        score(++player, 900);
        int64_t ofDay = post({{"c", "DailyTournamentInfo"}, {"userId", player}})["rank"].integer();
        int64_t ofWeek = league()["me"]["rank"].integer();
        Clock::current().advance((beforeMonday + 7) * anHour);
        Value now = post({{"c", "GetMe"}});
        int prizes = 0;
        for (const Value& each : *now["ins"].ifList()) {
            if (each["meta"]["row_set"].text() != "tournament_prizes") continue;
            bool isDay = each["data"]["tournament_type"] == Value(1);
            int64_t paid = each["data"]["rank"].integer(), seen = isDay ? ofDay : ofWeek;
            bool asleep = (isDay ? std::fmod(beforeMonday, 24) : beforeMonday) <= 10;
            EXPECT_TRUE(asleep ? paid == seen : paid > seen) << paid << " after " << seen;
            Value results = post({{"c", "DailyTournamentRankHistoric"}, {"tournament_id", each["meta"]["key"]}});
            EXPECT_EQ(results["myRank"], Value(paid)) << "he can look it up";
            ++prizes;
        }
        EXPECT_EQ(prizes, 2);
    }
}

TEST_F(ContestsTest, WhatWasWonBeforeMidnightCountsForThatDay) {
    holdOver(20836 * 86400);
    EXPECT_EQ(code({{"c", "DailyTournamentPayTier"}}), 0) << "the day waits for them";
    EXPECT_EQ(post({{"c", "DailyTournamentScoring"}})["myScoreAfter"], Value(800));
    Clock::current().advance(1);
    EXPECT_EQ(code({{"c", "DailyTournamentPayTier"}}), 1);
    EXPECT_EQ(score(2, 50)["myScoreAfter"], Value(50)) << "the new day";
}

// His game joins the new week by itself, also before it has handed in what he won in the last.
TEST_F(ContestsTest, WhoJoinsTheNextWeekStillGetsThePrizeOfTheLast) {
    constexpr int64_t monday = 20836, midnight = monday * 86400, lastWeek = 2'000'000 + (monday - 4) / 7 - 1;
    holdOver(midnight);
    EXPECT_EQ(code({{"c", "TournamentsJoin"}, {"tournament_id", lastWeek + 1}}), 1);
    hold(2, 350, midnight + 60);
    Clock::current().advance(1);
    EXPECT_FALSE(told(post({{"c", "GetMe"}}), "tournament_prizes", std::to_string(lastWeek)).none());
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

TEST_F(ContestsTest, ADayInTheTopHalfCountsForItsWeeksMissionAlsoWhenHeOnlyComesBackInTheNext) {
    constexpr const char* threeDaysInTheTopHalf = "56";
    constexpr int64_t aDay = 86400, aWeek = 7 * aDay, firstMonday = 4 * aDay;
    give("users", "", R"({"level": 12})");
    for (bool killedBeforeHisPointsWereHandedIn : {false, true}) {
        post({{"c", "MissionsSync"}});
        auto now = static_cast<int64_t>(Clock::current().utc());
        int64_t monday = now + aWeek - (now - firstMonday) % aWeek;
        change("missions", threeDaysInTheTopHalf, {{"active", 1}, {"claimed", 0}, {"expiration_time", monday - 1}});
        change("stats", "mission_top_half", {{"c", 2}, {"given_until", monday}});
        killedBeforeHisPointsWereHandedIn ? hold(1, 900'000, now) : void(score(1, 900'000));

        Clock::current().useFake(static_cast<double>(monday + aDay));
        post({{"c", "MissionsSync"}});
        if (killedBeforeHisPointsWereHandedIn) post({{"c", "DailyTournamentScoring"}});
        Clock::current().advance(1);
        EXPECT_EQ(code({{"c", "SeasonRewardsClaim"}}), 1);
        EXPECT_EQ(row("missions", threeDaysInTheTopHalf)["claimed"], Value(1));
    }
}

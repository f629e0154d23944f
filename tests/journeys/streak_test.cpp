#include "features/liveops/core/live_operation.hpp"
#include "features/minigames/streak/bingo_streaks.hpp"
#include "tests/journeys/support/journey.hpp"

using StreakJourney = Journey;

TEST_F(StreakJourney, OneWeekFollowsTheOther) {
    begin("settled");
    ASSERT_TRUE(waitFor(BingoStreaks::checkActiveBingoStreaksEvent));
    int32_t first = BingoStreaks::getCurrentActiveBingoStreak()->id();
    int32_t second = BingoStreaks::getNextActiveBingoStreak()->id();
    EXPECT_EQ(BingoStreaks::getCurrentlyRunningBingoStreak(), first);
    EXPECT_EQ(send("BingoStreaksEducationSeen")["code"], Value(1));
    EXPECT_EQ(send("BingoStreaksMaxSeen")["code"], Value(0));
    EXPECT_EQ(send("BingoStreaksEnd", {{"schedulerId", first}})["code"], Value(0));
    EXPECT_EQ(send("BingoStreaksStart", {{"schedulerId", second}})["code"], Value(0));

    pass(BingoStreaks::getStreakEndTime() - now() - 5);
    run(15);
    EXPECT_EQ(BingoStreaks::getCurrentlyRunningBingoStreak(), second);
    EXPECT_EQ(stored("scheduler_data", std::to_string(first))["ended"], Value(1));
    EXPECT_EQ(stored("bingo_streaks", std::to_string(second))["education_seen"], Value(1));
    size_t asked = server.commands("BingoStreaksEnd").size() + server.commands("BingoStreaksStart").size();
    restart(minute);
    run(3);
    EXPECT_EQ(server.commands("BingoStreaksEnd").size() + server.commands("BingoStreaksStart").size(), asked);
}

#include "tests/journeys/daily/daily_player.hpp"

namespace {
using EconomyJourney = DailyPlayer;
}  // namespace

// bench/lobby/economy.cpp plays whole months.
TEST_F(EconomyJourney, TwoDaysOfACarefulPlayerOpenTheEventsAndOweHimNothing) {
    beginFor(careful, 1);
    playDay();
    playDay();
    EXPECT_GE(diary.highest("levels"), 4);
    EXPECT_GE(diary.tokens["chapters"], 1000);
    EXPECT_EQ(diary.longestWait, 0);
}

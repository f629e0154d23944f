/*
 * Checks the clock with made-up time and the random source with fixed seeds, so no test has to
 * wait and the draws can be repeated.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <vector>

#include "base/life/world.hpp"
#include "base/time/clock.hpp"
#include "base/time/random.hpp"

TEST(Clock, runsAMinuteOfFramesAtOnce) {
    World world;
    World::Enter here(world);
    Clock& clock = Clock::current();
    // UTC starts from 1000, and 1200 frames of 0.05 seconds make 60.
    clock.useFake(1000, 0.05);
    for (int i = 0; i < 1200; ++i) clock.beginFrame();
    EXPECT_NEAR(clock.gameTime(), 60, 1e-6);
    EXPECT_NEAR(clock.utc(), 1060, 1e-6);
    EXPECT_NEAR(clock.realTime(), 60, 1e-6);
    clock.advance(3600);  // between frames: the game itself does not leap
    clock.beginFrame();
    EXPECT_NEAR(clock.gameTime(), 60.05, 1e-6);
    // The leap shows up here: 1000 + 60 + 3600 + 0.05.
    EXPECT_NEAR(clock.utc(), 4660.05, 1e-6);
}

TEST(Random, repeatsWithItsSeedAndCoversItsRange) {
    Random random, same;
    random.seed(5);
    same.seed(5);
    std::map<int64_t, int> seen;
    for (int i = 0; i < 6000; ++i) {
        int64_t drawn = random.integer(-1, 5);
        EXPECT_EQ(drawn, same.integer(-1, 5));
        ++seen[drawn];
        double number = random.number(2, 3);
        EXPECT_TRUE(number >= 2 && number < 3);
        // Matches the draw that random just made for number, which keeps the two in step for the
        // next comparison.
        same.number();
    }
    EXPECT_EQ(seen.begin()->first, -1);
    // The upper limit is left out: -1 to 4 are six values, about 1000 draws each.
    EXPECT_EQ(seen.rbegin()->first, 4);
    for (auto& [value, count] : seen) EXPECT_NEAR(count, 1000, 150) << value;
    EXPECT_EQ(random.integer(7, 7), 7);

    std::map<std::vector<int>, int> orders;
    for (int i = 0; i < 6000; ++i) {
        std::vector<int> list = {1, 2, 3};
        random.shuffle(list);
        ++orders[list];
    }
    // Three items have 3! = 6 orders, each as likely as the others.
    EXPECT_EQ(orders.size(), 6u);
    for (auto& [order, count] : orders) EXPECT_NEAR(count, 1000, 150);
}

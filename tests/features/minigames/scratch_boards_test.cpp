/*
 * Checks the random layouts of the scratch boards: fruits and portraits for each quality, and
 * letters with their prizes. Each kind is drawn 200 times, and what is asserted has to hold for
 * every single draw, not on average.
 */
#include "features/minigames/scratch/scratch_boards.hpp"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <set>

#include "base/life/world.hpp"
#include "base/time/random.hpp"

// Each board many times over: what it must never show by chance is what matters.
TEST(ScratchBoards, ACardShowsItsWinAndNoOther) {
    World world;
    World::Enter here(world);
    // A fixed seed makes a failure come back on the next run.
    Random::current().seed(7);
    for (int32_t quality = 1; quality <= ScratchBoards::qualities; ++quality)
        for (int i = 0; i < 200; ++i) {
            std::vector<int32_t> fruits = ScratchBoards::fruits(ScratchBoards::cherriesOf(quality));
            EXPECT_EQ(fruits.size(), 16u);
            // Quality 1 lays five cherries on the 16 fields, quality 2 six, and so on.
            EXPECT_EQ(std::ranges::count(fruits, ScratchBoards::cherry), 4 + quality);
            EXPECT_TRUE(std::ranges::all_of(fruits, [](int32_t fruit) { return fruit >= 0 && fruit != 6; }));

            std::map<int32_t, int> portraits;
            for (int32_t portrait : ScratchBoards::portraits(quality)) ++portraits[portrait];
            EXPECT_EQ(portraits.size(), 6u);
            // The winning portrait lies there three times, one other twice and the remaining four
            // once: 3 + 2 + 4 = 9 fields. The one seen twice is 6, or 5 when 6 itself wins.
            for (auto [portrait, times] : portraits)
                EXPECT_EQ(times, portrait == quality ? 3 : portrait == (quality == 6 ? 5 : 6) ? 2 : 1);
        }
}

TEST(ScratchBoards, WinningLettersLieOnTheFieldsWithThePrizes) {
    World world;
    World::Enter here(world);
    Random::current().seed(7);
    // These lie below, at and between the bounds of 4 and 12 winning letters, and above them.
    for (size_t wins : {1, 4, 5, 12, 15})
        for (int i = 0; i < 200; ++i) {
            std::vector<int32_t> prizes(wins);
            for (size_t k = 0; k < wins; ++k) prizes[k] = static_cast<int32_t>(k) + 1;
            // Losing fields get 99, which no winning prize can be, as those run from 1 to 15 at
            // most.
            ScratchBoards::Letters letters = ScratchBoards::letters(prizes, [] { return 99; });

            std::set<Text> winning(letters.winning.begin(), letters.winning.end()), laid;
            // A single win still comes with four winning letters; the other three then lie on no
            // field.
            EXPECT_EQ(winning.size(), std::clamp<size_t>(wins, 4, 12));
            std::vector<int32_t> won;
            for (const auto& field : letters.fields) {
                laid.insert(field.letter);
                EXPECT_EQ(field.wins, winning.contains(field.letter));
                if (field.wins) won.push_back(field.prize);
                EXPECT_EQ(field.wins, field.prize != 99);
            }
            EXPECT_EQ(laid.size(), 12u);
            // There are only twelve letters to win with, so of 15 prizes the first twelve are
            // laid.
            prizes.resize(std::min<size_t>(wins, 12));
            EXPECT_EQ(won, prizes) << "in their order";
        }
}

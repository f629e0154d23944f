/*
 * Sets up a card plan for one pattern at a time and checks that its daubs complete that pattern
 * and no other, with twenty plans for each pattern.
 */
#include "bingo/generator/card_plan.hpp"

#include "tests/framework/game_test.hpp"

using CardPlan = GameTest;

TEST_F(CardPlan, HoweverManyDaubsFollowOnlyThePlannedPatternIsCompleted) {
    for (int planned = 0; planned < bingo::patternCount * 20; ++planned) {
        BingoGameGeneratorCardData plan(1, {});
        std::deque<int32_t> patterns{planned % bingo::patternCount};
        plan.setupBingos(patterns);
        plan.setupRemainingCells(24);

        for (int pattern = 0; pattern < bingo::patternCount; ++pattern) {
            bool complete = true;
            // The free cell needs no daub, so it is left out.
            bingo::eachCell(bingo::cellsOf(pattern) & ~bingo::freeCell, [&](int column, int row) {
                complete &= plan.daubbed(column, row);
                // A cell is either daubed or blocked, never both and never neither.
                EXPECT_NE(plan.daubbed(column, row), plan.blocked(column, row));
            });
            ASSERT_EQ(complete, pattern == planned % bingo::patternCount) << planned << " " << pattern;
        }
    }
}

/*
 * Checks the potion recipe, a drawn sequence that must be repeated over three rounds of growing
 * length. The tests read it with step() and feed it back through validatePotion(), which keeps
 * count of the place within the round.
 */
#include "features/minigames/potion/potion_recipe.hpp"

#include <gtest/gtest.h>

#include <set>

#include "base/life/world.hpp"

class PotionRecipeTest : public testing::Test {
    World world;
    World::Enter inside{world};
};

using Potion = PotionRecipe::Potion;
using Result = PotionRecipe::Result;

TEST_F(PotionRecipeTest, EachRoundRepeatsFromTheFirstPotionOn) {
    PotionRecipe recipe;
    const Result ends[] = {Result::RoundDone, Result::RoundDone, Result::Won};
    // Each round starts again at step 0, so it takes 3 + 5 + 8 = 16 right potions to win.
    const int32_t lengths[] = {3, 5, 8};
    for (int round = 0; round < 3; ++round) {
        ASSERT_EQ(recipe.steps(), lengths[round]);
        // Stops before the last potion, which is answered with RoundDone or Won instead of Right.
        for (int32_t i = 0; i + 1 < lengths[round]; ++i)
            ASSERT_EQ(recipe.validatePotion(recipe.step(i)), Result::Right) << round << " " << i;
        EXPECT_EQ(recipe.validatePotion(recipe.step(lengths[round] - 1)), ends[round]);
        EXPECT_EQ(recipe.roundsDone(), round + 1);
    }
}

TEST_F(PotionRecipeTest, AWrongPotionWinsNothing) {
    PotionRecipe recipe;
    // One further on, wrapping round at the end, is certain to be a different potion.
    auto other = static_cast<Potion>((static_cast<int>(recipe.step(0)) + 1) % PotionRecipe::potionCount);
    EXPECT_EQ(recipe.validatePotion(other), Result::Wrong);
    EXPECT_EQ(recipe.roundsDone(), 0);
}

TEST_F(PotionRecipeTest, AllPotionsAreDrawnAndMayRepeat) {
    std::set<Potion> drawn;
    bool repeats = false;
    for (int i = 0; i < 100; ++i) {
        PotionRecipe recipe;
        for (int32_t k = 0; k < 8; ++k) drawn.insert(recipe.step(k));
        // One recipe whose first two potions are equal is enough to show that draws are
        // independent of what came before.
        repeats = repeats || recipe.step(0) == recipe.step(1);
    }
    EXPECT_EQ(drawn.size(), 5);
    EXPECT_TRUE(repeats);
}

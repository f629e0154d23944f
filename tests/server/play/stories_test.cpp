#include "tests/server/post_test.hpp"

namespace {
struct StoriesTest : PostTest {
    int64_t craft(int recipe) { return code({{"c", "CraftingRecipe"}, {"craftingRecipeId", std::to_string(recipe)}}); }
    int64_t unlock(const char* story) { return code({{"c", "CraftingUnlock"}, {"craftingRecipeId", story}}); }
    int64_t cleanseSeen() { return code({{"c", "ProgressionFlagCleanseSeen"}, {"recipeId", "5100"}}); }
    void haveInk(int ink) {
        game->store().objects.save({"user", "1"},
                                   {"crafting_recipes", "5100", Json::write(Map{{"type", 5100}, {"progress", ink}})});
    }
};

TEST_F(StoriesTest, ChaptersAreRestoredInOrderOnceAndOnlyWithTheirInk) {
    double before = tokens();
    haveInk(80);
    EXPECT_NE(craft(5102), 1);
    EXPECT_EQ(craft(5101), 1);
    EXPECT_EQ(craft(5102), 1);
    for (int refused : {5101, 5103, 5100}) EXPECT_NE(craft(refused), 1) << refused;
    EXPECT_EQ(tokens(), before + 64 + 96);
}

TEST_F(StoriesTest, TheNextStoryOpensWhenThisOneIsRestored) {
    haveInk(320);
    for (int chapter = 5101; chapter <= 5105; ++chapter) ASSERT_EQ(craft(chapter), 1);
    EXPECT_NE(unlock("5200"), 1);
    EXPECT_NE(cleanseSeen(), 1);

    ASSERT_EQ(craft(5100), 1);
    EXPECT_EQ(cleanseSeen(), 1);
    EXPECT_EQ(unlock("5200"), 1);
    for (const char* refused : {"5300", "1001", "262", "7"}) EXPECT_NE(unlock(refused), 1) << refused;
    EXPECT_EQ(told(post({{"c", "GetMe"}}), "crafting_recipes", "5200")["unlocked"].integer(), 1);
}
}  // namespace

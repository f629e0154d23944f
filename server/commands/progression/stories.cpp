#include "features/decorating/tree/recipes.hpp"
#include "features/progression/story/story.hpp"
#include "server/commands/command.hpp"

// Opening a story, and what the player has seen of it. Its chapters are restored like any recipe, by "CraftingRecipe".
namespace {
TypeRowPtr needOpenRecipe(CommandCall& call, std::string_view parameter) {
    TypeRowPtr recipe = call.needRow("crafting_recipes", parameter);
    call.need(Story::find(recipe->id()) && recipe->getZML("unlock_ml")->canAfford());
    return recipe;
}

void unlockStory(CommandCall& call) {
    Recipes::playerRow(needOpenRecipe(call, "craftingRecipeId")->id())->set("unlocked", 1);
}

void cleanseSeen(CommandCall& call) {
    TabulonRowPtr mine = Recipes::playerRow(needOpenRecipe(call, "recipeId")->id());
    call.need(mine->getInt("crafts") > 0);
    mine->set("cleanse_seen", 1);
}

void introSeen(CommandCall& call) {
    Recipes::playerRow(needOpenRecipe(call, "recipeId")->id())->set("intro_seen", 1);
}

const Command storyCommands[] = {
    {"CraftingUnlock", unlockStory},
    {"ProgressionFlagCleanseSeen", cleanseSeen},
    {"ProgressionFlagIntroSeen", introSeen},
};
}  // namespace

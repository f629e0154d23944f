#include "features/decorating/tree/recipes.hpp"
#include "features/progression/story/story.hpp"
#include "server/commands/command.hpp"

// What the player has seen of a story. It is opened and restored like any recipe, see decorating/crafting.cpp.
namespace {
TypeRowPtr needOpenRecipe(CommandCall& call, std::string_view parameter) {
    TypeRowPtr recipe = call.needRow("crafting_recipes", parameter);
    call.need(Story::find(recipe->id()) && recipe->getZML("unlock_ml")->canAfford());
    return recipe;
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
    {"ProgressionFlagCleanseSeen", cleanseSeen},
    {"ProgressionFlagIntroSeen", introSeen},
};
}  // namespace

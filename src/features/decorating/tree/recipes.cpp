#include "features/decorating/tree/recipes.hpp"

#include <unordered_map>

#include "common/base/conversions.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "framework/root/game.hpp"

namespace {
struct TreeCache {
    TypeTablePtr table;
    uint32_t changes = 0;
    std::unordered_map<int32_t, std::vector<TypeRowPtr>> children;
};
const PerWorld<TreeCache> treeCache;
}  // namespace

TypeRowPtr Recipes::row(int32_t id) {
    TypeRowPtr recipe = TypeSelect::Select("crafting_recipes", id);
    if (!recipe) throw GameError("there is no recipe " + std::to_string(id));
    return recipe;
}

const std::vector<TypeRowPtr>& Recipes::childrenOf(int32_t id) {
    TypeTablePtr table = TypeSelect::Select("crafting_recipes");
    if (table && (table != treeCache->table || table->changes() != treeCache->changes)) {
        *treeCache = {table, table->changes(), {}};
        for (TypeRowPtr& recipe : table->sort("node_sequence"))
            treeCache->children[recipe->getInt("parent_node")].push_back(recipe);
    }
    return treeCache->children[id];
}

TypeRowPtr Recipes::childAt(int32_t parentId, int32_t sequence) {
    for (const TypeRowPtr& child : childrenOf(parentId))
        if (child->getInt("node_sequence") == sequence) return child;
    return nullptr;
}

TypeRowPtr Recipes::rootOf(TypeRowPtr recipe) {
    for (size_t steps = recipe->table()->count(); recipe->getInt("parent_node") != 0; --steps) {
        if (steps == 0) throw GameError("the recipe " + recipe->idText().string() + " is its own ancestor");
        recipe = row(recipe->getInt("parent_node"));
    }
    return recipe;
}

std::vector<int32_t> Recipes::areasOf(const TypeRow& season) {
    return Helpers::ConvertToIntList(season.getJsonList("root_nodes").value_or(List()));
}

TabulonRowPtr Recipes::playerRow(int32_t id) {
    TabulonRowSet* rows = Game::Me() ? Game::Me()->getRowSet("crafting_recipes") : nullptr;
    if (!rows) throw GameError("a recipe needs a player with \"crafting_recipes\"");
    return rows->getOrCreate(id);
}

bool Recipes::belowLimit(const TypeRow& recipe, int32_t crafts) {
    int32_t most = recipe.getInt("max_crafts");
    return most == -1 || crafts < most;
}

#pragma once

#include "data/live/row.hpp"

// The table "crafting_recipes" as the trees that it holds, and what all kinds of nodes ask of a recipe.
namespace Recipes {
TypeRowPtr row(int32_t id);  // throws GameError when there is none
// By "node_sequence". From an index, which follows the table: valid until that changes.
const std::vector<TypeRowPtr>& childrenOf(int32_t id);
TypeRowPtr childAt(int32_t parentId, int32_t sequence);  // or none
TypeRowPtr rootOf(TypeRowPtr recipe);
std::vector<int32_t> areasOf(const TypeRow& season);  // a row of "lo_crafting_progression"

TabulonRowPtr playerRow(int32_t id);  // of whoever is signed in; made when missing
bool belowLimit(const TypeRow& recipe, int32_t crafts);
}  // namespace Recipes

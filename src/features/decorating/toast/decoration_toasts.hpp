#pragma once

#include "features/decorating/tree/crafting_node.hpp"

class ProgressCraftingLiveOperation;

// What both toasts of a decoration within reach have in common.
namespace DecorationToasts {
// The one that was made least often, and of those the first; none of none.
const CraftingNode* choose(const std::vector<CraftingNode>& nodes);
bool canLead(const ProgressCraftingLiveOperation& op);  // not out of a round
// Brings up the season's dialog in place of all others, and goes to the decoration's recipe. A celebration in that
// dialog is not cut short.
void leadTo(ProgressCraftingLiveOperation& op, const CraftingNode& node);
}  // namespace DecorationToasts

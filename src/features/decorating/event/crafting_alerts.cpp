/*
 * Lists the three decorating alerts with factories that unpack their parameters, and computes the
 * count of each. A constructor first stores what its count depends on, then subscribes a recount
 * to the player's row sets, and last counts once itself, so that the badge is right before any row
 * changes. The season alert walks its nodes down to the leaves and asks its operation how far the
 * player has come.
 */
#include "features/decorating/event/crafting_alerts.hpp"

#include "base/value/convert.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "framework/root/game.hpp"
#include "services/alerts/alert_manager.hpp"

namespace {
// Nodes travel boxed, as they are.
template <class T>
std::optional<T> unboxedCopy(const Value& value) {
    // A value that holds another type gives nullopt, which each factory below turns into its own
    // fallback.
    return value.as<T>() ? std::optional(*value.as<T>()) : std::nullopt;
}

const AlertKind craftingAlerts[] = {
    {Constants::Alerts::AlertCrafting,
     [](const List& given) -> AlertPtr {
         return std::make_shared<AlertCrafting>(Convert::integer32(given[0]).value_or(0));
     }},
    {Constants::Alerts::AlertCraftAvailable,
     [](const List& given) -> AlertPtr {
         using Check = AlertCraftAvailable::Check;
         return std::make_shared<AlertCraftAvailable>(
             unboxedCopy<CraftingNode>(given[0]), unboxedCopy<CraftingNode>(given[1]),
             Convert::flag(given[2]).value_or(false) ? Check::Children : Check::Itself);
     }},
    {Constants::Alerts::AlertVovudiVevov,
     [](const List& given) -> AlertPtr {
         using Nodes = std::vector<CraftingNode>;
         // An operation of another class becomes null here, and the alert then counts without the
         // rule for the final area.
         Ref<Tracked> season = unboxedCopy<Ref<Tracked>>(given[1]).value_or(nullptr);
         return std::make_shared<AlertVovudiVevov>(unboxedCopy<Nodes>(given[0]).value_or(Nodes()),
                                                   dynamic_cast<ProgressCraftingLiveOperation*>(season.get()));
     }},
};

// Throws rather than return nothing, so without a player or that row set no alert can be
// constructed.
TabulonRowSet& myRows(std::string_view name) {
    TabulonRowSet* rows = Game::Me() ? Game::Me()->getRowSet(name) : nullptr;
    if (!rows) throw GameError("an alert needs a player with \"" + std::string(name) + "\"");
    return *rows;
}
}  // namespace

AlertCrafting::AlertCrafting(int32_t recipeId) {
    if (TypeRowPtr recipe = TypeSelect::Select("crafting_recipes", recipeId)) _cost = recipe->getZML("cost");
    recountOn(myRows("crafting_items").onUpdate);
    updateCount();
}
int32_t AlertCrafting::tabulateCount() {
    return _cost && _cost->canAfford();
}

AlertCraftAvailable::AlertCraftAvailable(std::optional<CraftingNode> node, std::optional<CraftingNode> nodeAlternate,
                                         Check checkChildren)
    : _node(std::move(node)), _nodeAlternate(std::move(nodeAlternate)), _checkChildren(checkChildren) {
    // Both connections are kept so that dispose() can end them by clearing the list.
    _listening.emplace_back(recountOn(myRows("crafting_recipes").onUpdate));
    _listening.emplace_back(recountOn(myRows("crafting_items").OnFrameAfterChange));
    updateCount();
}
int32_t AlertCraftAvailable::tabulateCount() {
    // Without a main node the count is 0, even if an alternate was given.
    if (!_node) return 0;
    if (_checkChildren == Check::Itself) return _node->canCraft() || (_nodeAlternate && _nodeAlternate->canCraft());
    return std::any_of(_node->childNodes().begin(), _node->childNodes().end(), std::mem_fn(&CraftingNode::canCraft));
}

AlertVovudiVevov::AlertVovudiVevov(std::vector<CraftingNode> nodes, ProgressCraftingLiveOperation* op)
    : _nodes(std::move(nodes)), _op(op) {
    recountOn(myRows("crafting_items").OnFrameAfterChange);
    recountOn(myRows("crafting_recipes").OnFrameAfterChange);  // a finished room opens the next
    updateCount();
}

int32_t AlertVovudiVevov::readyAmong(const std::vector<CraftingNode>& nodes) const {
    int32_t ready = 0;
    // Only leaves count: two rooms with 2 and 1 ready decorations give 3, and the rooms themselves
    // add nothing.
    for (const CraftingNode& node : nodes)
        ready += node.childNodes().empty() ? isReady(node) : readyAmong(node.childNodes());
    return ready;
}

bool AlertVovudiVevov::isReady(const CraftingNode& leaf) const {
    if (leaf.worthMaking() == 0) return false;
    // Once the player has reached the final area, a leaf outside it counts only if its premium
    // counterpart can be paid for as well, or if it has none.
    if (!_op || !_op->onFinalArea() || _op->isPremiumRoot(leaf)) return true;
    std::optional<CraftingNode> alternate = _op->getAlternateDecor(leaf, false);
    return !alternate || alternate->reqML()->canAfford();
}

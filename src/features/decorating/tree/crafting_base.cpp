#include "features/decorating/tree/crafting_base.hpp"

#include "data/ml/tabulon_ml.hpp"
#include "net/commands/progress/things.hpp"

NodeBase::NodeBase(int32_t nodeId)
    : _nodeTRow(Recipes::row(nodeId)),
      _craftingPRow(Recipes::playerRow(nodeId)),
      _reqML(_nodeTRow->getZML("req_ml")),
      _cost(_nodeTRow->getZML("cost")) {}

bool NodeBase::canCraft() const {
    return _reqML->canAfford() && _cost->canAfford() && Recipes::belowLimit(*_nodeTRow, crafts());
}

bool NodeBase::isUnlocked() const {
    Value content = _nodeTRow->hasColumn("display_content") ? _nodeTRow->getJson("display_content") : Value();
    return content["unlock_ml"].none() || TabulonML::Make(content["unlock_ml"])->canAfford();
}

void NodeBase::craftItem(ServerRequest::Callback callback) const {
    constexpr bool craftAll = false;
    if (_nodeTRow->getZML("cost")->canAfford()) ServerBase::CraftingRecipe(nodeId(), std::move(callback), craftAll);
}

TypeRowPtr NodeBase::siblingRow(int32_t offset) const {
    if (isRoot()) return nullptr;
    return Recipes::childAt(_nodeTRow->getInt("parent_node"), _nodeTRow->getInt("node_sequence") + offset);
}

#include "features/decorating/tree/crafting_node.hpp"

#include "common/base/conversions.hpp"
#include "data/ml/leaves/cell.hpp"
#include "features/decorating/tree/open_room.hpp"
#include "features/decorating/tree/recipes.hpp"

CraftingNode::CraftingNode(int32_t nodeId)
    : _nodeRow(Recipes::row(nodeId)),
      _data(getDisplayContent()),
      _craftingPRow(Recipes::playerRow(nodeId)),
      _reqML(_nodeRow->getZML("req_ml")),
      _cost(_nodeRow->getZML("cost")) {
    for (const TypeRowPtr& child : Recipes::childrenOf(nodeId)) _childNodes.emplace_back(child->id());

    const Value* column = _nodeRow->find("unlock_ml");
    if (column && !Convert::text(*column).empty())
        _unlockML = _nodeRow->getZML("unlock_ml");
    else
        _unlockML = _data && _data->has("unlock_ml") ? TabulonML::Make((*_data)["unlock_ml"]) : TabulonML::Make(List());
}

std::optional<CraftingNode> CraftingNode::of(const TypeRowPtr& recipe) {
    return recipe ? std::optional(CraftingNode(recipe->id())) : std::nullopt;
}

std::optional<Map> CraftingNode::getDisplayContent() const {
    return _nodeRow->hasColumn("display_content") ? _nodeRow->getJsonDictionary("display_content") : std::nullopt;
}
Text CraftingNode::getSprite() const {
    return _data && _data->has("sprite") ? Convert::text((*_data)["sprite"]) : _nodeRow->getString("sprite");
}

bool CraftingNode::canCraft() const {
    return _reqML->canAfford() && _cost->canAfford() && Recipes::belowLimit(*_nodeRow, crafts());
}
int32_t CraftingNode::worthMaking() const {
    if (!canCraft()) return 0;
    int32_t times = (crafts() == 0) + OpenRoom::leavesOver(*_cost), most = _nodeRow->getInt("max_crafts");
    return most == -1 ? times : std::min(times, most - crafts());
}
std::vector<int32_t> CraftingNode::getCraftingMaterials() const {
    return suppliesOf(*_cost);
}

std::optional<CraftingNode> CraftingNode::getParentNode() const {
    return isRoot() ? std::nullopt : std::optional(CraftingNode(_nodeRow->getInt("parent_node")));
}
CraftingNode CraftingNode::getRootParent() const {
    return isRoot() ? *this : CraftingNode(Recipes::rootOf(_nodeRow)->id());
}
std::optional<CraftingNode> CraftingNode::sibling(int32_t offset) const {
    return of(Recipes::childAt(_nodeRow->getInt("parent_node"), getSequenceNumber() + offset));
}

std::vector<int32_t> suppliesOf(TabulonML& expression) {
    std::vector<int32_t> supplies;
    for (const TabulonMLPtr& token : expression.tokens())
        if (auto* cell = dynamic_cast<TabulonMLLeafCell*>(token.get()); cell && cell->rowSet() == "crafting_items")
            supplies.push_back(Helpers::ToInt32(cell->rowKey()));
    return supplies;
}

bool CraftingNode::isNew() const {
    auto firstTime = [](const CraftingNode& node) { return node.crafts() == 0 && node.canCraft(); };
    return _childNodes.empty() ? firstTime(*this) : std::ranges::any_of(_childNodes, firstTime);
}

#pragma once

#include <optional>
#include <vector>

#include "data/live/row.hpp"
#include "data/ml/tabulon_ml.hpp"

// One recipe with all that hangs below it: an area with its rooms and their decorations, or a story with its chapters.
// It answers from the player's rows as they are now and changes nothing. Nodes are values: two with the same id say the
// same. Making one makes its whole subtree, so keep what you look at often.
class CraftingNode {
public:
    explicit CraftingNode(int32_t nodeId);  // throws GameError when there is no such recipe

    int32_t nodeId() const { return _nodeRow->id(); }
    const TypeRowPtr& nodeRow() const { return _nodeRow; }
    const std::optional<Map>& data() const { return _data; }  // its display content when it was made
    std::optional<Map> getDisplayContent() const;
    Text getSprite() const;

    const TabulonMLPtr& reqML() const { return _reqML; }
    const TabulonMLPtr& cost() const { return _cost; }
    const TabulonMLPtr& unlockML() const { return _unlockML; }
    std::vector<int32_t> getCraftingMaterials() const;  // the supplies of its cost, as often as it names them

    // The player's.
    const TabulonRowPtr& craftingPRow() const { return _craftingPRow; }
    int32_t crafts() const { return _craftingPRow->getInt("crafts"); }
    bool isUnlocked() const { return _unlockML->canAfford(); }
    bool canCraft() const;  // whether it is unlocked is another question
    bool isNew() const;     // whether it, or a child, can be crafted for the first time
    // For a decoration, how often it is worth crafting now: what stands already only of what the open room leaves over.
    int32_t worthMaking() const;

    // The tree.
    const std::vector<CraftingNode>& childNodes() const { return _childNodes; }
    int32_t getSequenceNumber() const { return _nodeRow->getInt("node_sequence"); }  // from 1
    bool isRoot() const { return getSequenceNumber() == 0; }
    std::optional<CraftingNode> getParentNode() const;
    CraftingNode getRootParent() const;
    std::optional<CraftingNode> getNextSibling() const { return sibling(1); }
    std::optional<CraftingNode> getPreviousSibling() const { return sibling(-1); }

    static std::optional<CraftingNode> of(const TypeRowPtr& recipe);  // none for none

private:
    std::optional<CraftingNode> sibling(int32_t offset) const;

    TypeRowPtr _nodeRow;
    std::optional<Map> _data;
    TabulonRowPtr _craftingPRow;
    TabulonMLPtr _reqML, _cost, _unlockML;
    std::vector<CraftingNode> _childNodes;
};

// The ids of the supplies in a cost or a payout.
std::vector<int32_t> suppliesOf(TabulonML& expression);

#pragma once

#include "features/decorating/tree/crafting_node.hpp"
#include "services/alerts/alert.hpp"

class ProgressCraftingLiveOperation;

// 1 while the player has what one recipe costs.
class AlertCrafting : public Alert {
public:
    explicit AlertCrafting(int32_t recipeId);

private:
    int32_t tabulateCount() override;

    TabulonMLPtr _cost;
};

// 1 while a node or its counterpart in the other area can be crafted; or else, while one of its children can.
class AlertCraftAvailable : public Alert {
public:
    enum class Check { Itself, Children };
    AlertCraftAvailable(std::optional<CraftingNode> node, std::optional<CraftingNode> nodeAlternate,
                        Check checkChildren);
    void dispose() { _listening.clear(); }

private:
    int32_t tabulateCount() override;

    std::optional<CraftingNode> _node, _nodeAlternate;
    Check _checkChildren;
    std::vector<ScopedConnection> _listening;
};

// The decorations below some nodes that the player can craft now. It counts once a frame, however many supplies
// come.
class AlertVovudiVevov : public Alert {
public:
    AlertVovudiVevov(std::vector<CraftingNode> nodes, ProgressCraftingLiveOperation* op);

private:
    int32_t tabulateCount() override { return readyAmong(_nodes); }
    int32_t readyAmong(const std::vector<CraftingNode>& nodes) const;
    bool isReady(const CraftingNode& leaf) const;

    std::vector<CraftingNode> _nodes;
    Ref<ProgressCraftingLiveOperation> _op;  // or none
};

#pragma once

#include <algorithm>
#include <unordered_map>

#include "base/life/world.hpp"
#include "engine/scene/component.hpp"
#include "features/decorating/tree/recipes.hpp"
#include "net/pipeline/server_request.hpp"

// The tree of recipes for a component that wants nodes of a class of its own, each made once and kept. Who only has
// questions takes a CraftingNode.

// What does not depend on that class.
class NodeBase {
public:
    virtual ~NodeBase() = default;

    virtual bool canCraft() const;
    virtual bool isRoot() const { return _nodeTRow->getInt("parent_node") == 0; }
    virtual bool isTreeFullyCrafted() const = 0;
    virtual bool hasCraftedLeaf() const = 0;
    virtual void countCompletedLeaves(int32_t& totalLeaves, int32_t& craftedLeaves) const = 0;
    virtual bool isUnlocked() const;

    const TypeRowPtr& nodeTRow() const { return _nodeTRow; }
    int32_t nodeId() const { return _nodeTRow->id(); }
    int32_t crafts() const { return _craftingPRow->getInt("crafts"); }
    // Nothing is sent, and nobody is called, when the player cannot afford it.
    void craftItem(ServerRequest::Callback callback) const;

    static const std::vector<TypeRowPtr>& GetChildTypeRowsOfNode(int32_t nodeId) { return Recipes::childrenOf(nodeId); }

protected:
    explicit NodeBase(int32_t nodeId);
    TypeRowPtr siblingRow(int32_t offset) const;  // or none

    TypeRowPtr _nodeTRow;
    TabulonRowPtr _craftingPRow;
    std::shared_ptr<TabulonML> _reqML, _cost;
};

// The component that owns the tree.
template <class T>
class CraftingBase : public Component {
public:
    virtual std::vector<T*> RootNodes() = 0;
    virtual T* GetCraftingNodeById(int32_t id) = 0;

protected:
    std::unordered_map<int32_t, std::unique_ptr<T>> _cache;  // its nodes point back at it, so they end with it
};

// Base of its nodes. A kind's constructor ends with `addChildNodes`.
template <class T>
class CraftingNodeBase : public NodeBase {
public:
    const std::vector<T*>& childNodes() const { return _childNodes; }
    T* getParentNode() const { return isRoot() ? nullptr : node(Recipes::row(_nodeTRow->getInt("parent_node"))); }
    T* getRootParent() const { return node(Recipes::rootOf(_nodeTRow)); }
    T* getNextSibling() const { return node(siblingRow(1)); }
    T* getPreviousSibling() const { return node(siblingRow(-1)); }

    bool hasCraftableChild() const { return anyChild(&NodeBase::canCraft); }
    bool hasCraftedLeaf() const override { return isLeaf() ? crafts() > 0 : anyChild(&NodeBase::hasCraftedLeaf); }
    bool isTreeFullyCrafted() const override {
        if (isLeaf()) return crafts() > 0;
        return _craftingPRow->getInt("children_crafted") >= std::ssize(_childNodes) &&
               std::all_of(_childNodes.begin(), _childNodes.end(), std::mem_fn(&NodeBase::isTreeFullyCrafted));
    }
    void countCompletedLeaves(int32_t& totalLeaves, int32_t& craftedLeaves) const override {
        for (T* child : _childNodes) child->countCompletedLeaves(totalLeaves, craftedLeaves);
        if (!isLeaf()) return;
        ++totalLeaves;
        if (crafts() > 0) ++craftedLeaves;
    }

protected:
    CraftingNodeBase(int32_t nodeId, CraftingBase<T>& craftingBase) : NodeBase(nodeId), _craftingBase(craftingBase) {}
    virtual void addChildNodes(int32_t nodeId) = 0;

    std::vector<T*> _childNodes;
    CraftingBase<T>& _craftingBase;

private:
    bool isLeaf() const { return _childNodes.empty(); }
    bool anyChild(bool (NodeBase::*test)() const) const {
        return std::any_of(_childNodes.begin(), _childNodes.end(), std::mem_fn(test));
    }
    T* node(const TypeRowPtr& recipe) const {
        return recipe ? _craftingBase.GetCraftingNodeById(recipe->id()) : nullptr;
    }
};

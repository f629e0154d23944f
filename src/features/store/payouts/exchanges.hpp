#pragma once

#include <map>

#include "data/live/row.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_row.hpp"
#include "net/pipeline/server_request.hpp"

class Exchanges;

// One trade in a tree of them: it costs something, pays something, and is open by the rules of its exchange. It lives
// as long as that does. The root above the top-level nodes has no rows: it has never been traded and cannot be.
class ExchangeNode {
public:
    using Nodes = std::vector<ExchangeNode*>;

    static ExchangeNode* Get(const TypeRow& typeRow);  // none when it is not active
    ExchangeNode(Exchanges& exchange, TypeRowPtr typeRow, TabulonRowPtr tabulonRow);

    // What the tables say.
    int32_t typeId() const { return _typeRow ? _typeRow->id() : 0; }
    Text name() const { return _typeRow ? _typeRow->getString("name") : Text(); }
    Text typeTableName() const;
    int32_t sequenceNumber() const { return _typeRow ? _typeRow->getInt("node_sequence") : 0; }
    int32_t maxClaims() const { return _maxExchanges; }  // -1: no limit
    TabulonMLPtr getReq(float level = 1) const { return rule("req_ml", level); }
    TabulonMLPtr getCost(float level = 1) const { return rule("cost_ml", level); }
    TabulonMLPtr getPayout(float level = 1) const { return rule("payout_ml", level); }
    std::string ToString() const;

    // Its place.
    Exchanges& exchange() const { return _exchange; }
    ExchangeNode* parent() const { return _parent; }
    const Nodes& children() const { return _children; }
    ExchangeNode* lastChild() const { return _children.empty() ? nullptr : _children.back(); }
    ExchangeNode* siblingPrevious() const { return _siblingPrevious; }
    ExchangeNode* siblingNext() const { return _siblingNext; }
    int32_t siblingIndex() const { return _siblingIndex; }  // -1 for one whose parent is not there
    bool isRootNode() const;                                // of the top level

    // Where the player stands.
    const TabulonRowPtr& tabulonRow() const { return _tabulonRow; }
    int32_t claims() const { return _tabulonRow ? _tabulonRow->getInt("claims") : 0; }
    bool claimed() const { return claims() > 0; }
    size_t childrenComplete() const;
    bool allChildrenClaimed() const { return childrenComplete() == _children.size(); }
    bool isPrevSiblingCompete() const { return !_siblingPrevious || _siblingPrevious->claimed(); }
    bool isParentsPrevSiblingComplete() const;
    float getChildCompleteProgress(int32_t depth = 0) const;  // of the children of those so far below, 0 to 1

    bool isLockedByRules() const;
    bool isExchangeable() const;  // whatever it costs
    bool isClaimable() const { return isExchangeable() && getCost()->canAfford(); }
    bool hasExchangeableChild() const;
    bool hasClaimableChild() const;  // however far below
    ExchangeNode* firstActiveChild() const;

    void claim(ServerRequest::Callback onBeforeProcess, ServerRequest::Callback onAfterProcess) const;
    void claim(bool claimAllAvailable, ServerRequest::Callback onBeforeProcess,
               ServerRequest::Callback onAfterProcess) const;

private:
    friend class Exchanges;
    TabulonMLPtr rule(std::string_view column, float level) const;
    const char* failedRule() const;
    void log(std::string_view reason) const;
    void orderChildren();

    Exchanges& _exchange;
    TypeRowPtr _typeRow;
    TabulonRowPtr _tabulonRow;
    int32_t _maxExchanges;
    ExchangeNode *_parent = nullptr, *_siblingPrevious = nullptr, *_siblingNext = nullptr;
    Nodes _children;
    int32_t _siblingIndex = -1;
};

// A row of "exchanges": a tree of trades, fixed when it is made. It may have a child exchange, whose nodes hang under
// its own; such a chain is made and kept as one. Trading is the server's business.
class Exchanges {
public:
    // The one that all share. They throw GameError when there is no such row.
    static std::shared_ptr<Exchanges> Get(int32_t exchangesId);
    static std::shared_ptr<Exchanges> Get(std::string_view typeTableName);
    static ExchangeNode::Nodes GetRootNodes(int32_t exchangesId) { return Get(exchangesId)->rootNodes(); }
    static void ClearExchangesCache();
    explicit Exchanges(int32_t exchangeTypeId, Exchanges* parent = nullptr);
    Exchanges(const Exchanges&) = delete;

    const TypeRowPtr& typeRow() const { return _exchangeTypeRow; }
    const TabulonRowPtr& exchangeTabulonRowInstance() const { return _exchangeTabulonRow; }
    Exchanges* parent() const { return _parent; }
    Exchanges* child() const { return _child.get(); }
    bool reqChildrenComplete() const { return switchedOn("req_children_complete"); }
    bool reqPrevSiblingComplete() const { return switchedOn("req_prev_sibling_complete"); }
    bool reqParentPrevSiblingComplete() const { return switchedOn("req_parent_prev_sibling_complete"); }
    bool reqParentNotComplete() const { return switchedOn("req_parent_not_complete"); }

    ExchangeNode* getNode(int32_t nodeId);  // of its own, or none
    const ExchangeNode& rootNodesParent() const { return _rootNodesParent; }
    const ExchangeNode::Nodes& rootNodes() const { return _rootNodesParent.children(); }

    bool isExchangable() const { return _reqML->canAfford(); }
    bool hasExchangeableChild() const { return getExhangeableChild() != nullptr; }
    ExchangeNode* getExhangeableChild() const;

private:
    bool switchedOn(std::string_view column) const { return _exchangeTypeRow->getInt(column) == 1; }
    void addNodes();
    bool inChain(int32_t id) const { return _exchangeTypeRow->id() == id || (_parent && _parent->inChain(id)); }

    Exchanges* _parent;
    TypeRowPtr _exchangeTypeRow;
    TabulonRowPtr _exchangeTabulonRow;
    TabulonMLPtr _reqML;
    ExchangeNode _rootNodesParent;
    std::map<int32_t, ExchangeNode> _nodeMap;
    std::unique_ptr<Exchanges> _child;
};

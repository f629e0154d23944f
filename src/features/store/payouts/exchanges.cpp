/*
 * Builds chains of exchanges, each with a tree of nodes, and judges which nodes the player may
 * claim. A lookup climbs to the head of the chain, takes the whole chain from the cache and walks
 * down to the exchange asked for. Construction makes the nodes first, then links and orders them,
 * then builds the next exchange, whose nodes may hang below these. The rule checks read those
 * links, and a claim goes out as a server request.
 */
#include "features/store/payouts/exchanges.hpp"

#include <set>

#include "base/life/world.hpp"
#include "base/text/format.hpp"
#include "common/settings/logging.hpp"
#include "data/types/type_select.hpp"
#include "features/store/payouts/engine_cache.hpp"
#include "net/commands/progress/things.hpp"

namespace {
// By the id of the first in each chain.
const PerWorld<PayoutEngine::Cache<Exchanges>> sharedExchanges;

// Climbs from an exchange to the one that names it as its child, until none does. If 1 names 2 and
// 2 names 3, then 3 leads to 2 and on to 1, so all three share one cache entry. The set of seen
// ids ends the climb when the links form a loop.
int32_t firstInChain(int32_t id) {
    TypeTablePtr all = TypeSelect::Select("exchanges");
    for (std::set<int32_t> seen{id}; all && id >= 1;) {
        TypeRowPtr above = all->where("child_exchanges", "=", id)->first();
        if (!above || !seen.insert(above->id()).second) break;
        id = above->id();
    }
    return id;
}
}  // namespace

std::shared_ptr<Exchanges> Exchanges::Get(int32_t exchangesId) {
    std::shared_ptr<Exchanges> chain = sharedExchanges->get(firstInChain(exchangesId));
    // This walk needs no null test: the climb came up by the same child links, so the way down
    // meets the id.
    Exchanges* link = chain.get();
    while (link->typeRow()->id() != exchangesId) link = link->child();
    // The result points at one link but shares ownership of the whole chain, so parents and
    // children live as long as any link is held.
    return {chain, link};
}

std::shared_ptr<Exchanges> Exchanges::Get(std::string_view typeTableName) {
    TypeTablePtr all = TypeSelect::Select("exchanges");
    TypeRow* row = all ? all->firstWhere("type_table", typeTableName) : nullptr;
    if (!row) throw GameError("no exchange has the nodes \"" + std::string(typeTableName) + "\"");
    return Get(row->id());
}

// Chains still held elsewhere survive this, but the next lookup builds new objects, so old and new
// nodes are not the same pointers.
void Exchanges::ClearExchangesCache() {
    sharedExchanges->clear();
}

Exchanges::Exchanges(int32_t exchangeTypeId, Exchanges* parent)
    : _parent(parent),
      _exchangeTypeRow(PayoutEngine::definition("exchanges", exchangeTypeId)),
      _exchangeTabulonRow(PayoutEngine::playersRow("exchanges", exchangeTypeId)),
      _reqML(PayoutEngine::rule(*_exchangeTypeRow, "req_ml")),
      _rootNodesParent(*this, nullptr, nullptr) {
    addNodes();
    // The nodes must be in place before this, because the child's constructor looks up their ids
    // as parents. The chain test keeps a loop of links from building exchanges without end.
    if (int32_t childId = _exchangeTypeRow->getInt("child_exchanges"); childId >= 1 && !inChain(childId))
        _child = std::make_unique<Exchanges>(childId, this);
}

void Exchanges::addNodes() {
    std::vector<TypeRowPtr> rows = PayoutEngine::rowsOf(*_exchangeTypeRow);
    PayoutEngine::keepGroup(rows, "active", 1);
    for (const TypeRowPtr& row : rows)
        _nodeMap.try_emplace(row->id(), *this, row,
                             PayoutEngine::playersRow(_exchangeTypeRow->getString("type_table"), row->id()));

    // Linking takes a second pass because a row may name a parent that comes later in the table.
    std::set<ExchangeNode*> parents;
    for (const TypeRowPtr& row : rows) {
        int32_t parentId = row->getInt("parent_node");
        ExchangeNode* node = getNode(row->id());
        // Parent 0 means a root of this exchange. Any other id is sought in the exchange above if
        // there is one, so a 7 in a child exchange means node 7 of its parent, not its own 7.
        ExchangeNode* above = parentId == 0 ? &_rootNodesParent : (_parent ? _parent : this)->getNode(parentId);
        // A node cannot hang below itself.
        for (ExchangeNode* up = above; up; up = up->_parent)
            if (up == node) above = nullptr;
        // A node whose parent is unknown, inactive or below it stays in the map but hangs nowhere.
        // If A and B name each other and A comes first, A goes below B and B is left unlinked.
        if (!above) continue;
        node->_parent = above;
        above->_children.push_back(node);
        parents.insert(above);
    }
    // Sorting waits until every child is attached, since sibling links are taken from the final
    // order.
    for (ExchangeNode* above : parents) above->orderChildren();
}

ExchangeNode* Exchanges::getNode(int32_t nodeId) {
    auto found = _nodeMap.find(nodeId);
    return found == _nodeMap.end() ? nullptr : &found->second;
}

ExchangeNode* Exchanges::getExhangeableChild() const {
    auto found = std::ranges::find_if(rootNodes(), &ExchangeNode::isExchangeable);
    return found == rootNodes().end() ? nullptr : *found;
}

// Nodes

ExchangeNode* ExchangeNode::Get(const TypeRow& typeRow) {
    // The chain owns the node, so the pointer is good only while the cache or a caller keeps that
    // chain. It is null for a row that was left out as inactive.
    return Exchanges::Get(typeRow.table()->name().view())->getNode(typeRow.id());
}

// The holder above the root nodes is made without rows, which gives it a maximum of 0 and empty
// rules.
ExchangeNode::ExchangeNode(Exchanges& exchange, TypeRowPtr typeRow, TabulonRowPtr tabulonRow)
    : _exchange(exchange),
      _typeRow(std::move(typeRow)),
      _tabulonRow(std::move(tabulonRow)),
      _maxExchanges(_typeRow ? _typeRow->getInt("max_exchanges") : 0) {}

void ExchangeNode::orderChildren() {
    // Children with equal sequence numbers keep the order of their table rows.
    std::ranges::stable_sort(_children, {}, &ExchangeNode::sequenceNumber);
    for (size_t i = 0; i < _children.size(); ++i) {
        _children[i]->_siblingIndex = static_cast<int32_t>(i);
        _children[i]->_siblingPrevious = i > 0 ? _children[i - 1] : nullptr;
        _children[i]->_siblingNext = i + 1 < _children.size() ? _children[i + 1] : nullptr;
    }
}

Text ExchangeNode::typeTableName() const {
    return _exchange.typeRow()->getString("type_table");
}
TabulonMLPtr ExchangeNode::rule(std::string_view column, float level) const {
    return _typeRow ? PayoutEngine::rule(*_typeRow, column, level) : TabulonML::Make(List());
}
std::string ExchangeNode::ToString() const {
    return Format::compose("Exchange: Type Table: {0} Exchange: {1} Type Id: {2}",
                           std::array<Value, 3>{typeTableName(), _exchange.typeRow()->id(), typeId()});
}
bool ExchangeNode::isRootNode() const {
    return _parent == &_exchange.rootNodesParent();
}

size_t ExchangeNode::childrenComplete() const {
    return static_cast<size_t>(std::ranges::count_if(_children, &ExchangeNode::claimed));
}

bool ExchangeNode::isParentsPrevSiblingComplete() const {
    // Climbs to the top and asks at each ancestor for its previous sibling; the node's own
    // previous sibling is not looked at here. A node without a parent passes.
    return !_parent || (_parent->isPrevSiblingCompete() && _parent->isParentsPrevSiblingComplete());
}

// Depth 0 counts the direct children, depth 1 the grandchildren. With two children that have 2 and
// 3 children of their own, one claimed under each, depth 1 gives 2 / 5 = 0.4. No nodes at that
// depth gives 0.
float ExchangeNode::getChildCompleteProgress(int32_t depth) const {
    std::vector<const ExchangeNode*> level{this};
    for (; depth > 0 && !level.empty(); --depth)
        for (const ExchangeNode* node : std::exchange(level, {}))
            level.insert(level.end(), node->_children.begin(), node->_children.end());
    size_t complete = 0, count = 0;
    for (const ExchangeNode* node : level) {
        complete += node->childrenComplete();
        count += node->_children.size();
    }
    return count == 0 ? 0 : static_cast<float>(complete) / static_cast<float>(count);
}

// Gives the first rule that fails, as text for the log, or null when none does. Apart from the
// maximum, a rule counts only if the exchange asks for it.
const char* ExchangeNode::failedRule() const {
    // A maximum of -1 sets no limit. With 3, two claims still pass and the third closes the node.
    if (_maxExchanges != -1 && claims() >= _maxExchanges) return "max claims";
    if (_exchange.reqChildrenComplete() && !allChildrenClaimed()) return "all children not claimed";
    if (_exchange.reqParentPrevSiblingComplete() && !isParentsPrevSiblingComplete())
        return "parent previous sibiling not claimed";
    if (_exchange.reqPrevSiblingComplete() && !isPrevSiblingCompete()) return "previous sibiling not claimed";
    if (_exchange.reqParentNotComplete() && _parent && _parent->claimed()) return "parent not claimed";
    return nullptr;
}

bool ExchangeNode::isLockedByRules() const {
    const char* failed = failedRule();
    if (failed) log(std::string("isLockedByRules failed, ") + failed);
    return failed != nullptr;
}

bool ExchangeNode::isExchangeable() const {
    // The tests run in order and stop at the first failure. A failed rule is logged twice, once by
    // isLockedByRules with its exact reason and once below in general terms.
    const char* failed = !_exchange.isExchangable() ? "node isExchangable"
                         : !getReq()->canAfford()   ? "req failed"
                         : isLockedByRules()        ? "isLockedByRules failed"
                                                    : nullptr;
    if (failed) log(std::string("isExchangable failed, ") + failed);
    return failed == nullptr;
}

void ExchangeNode::log(std::string_view reason) const {
    const TypeRow& type = *_exchange.typeRow();
    Helpers::Log(
        "Exchanges " + type.idText().string() + " " + type.getString("name").string() + ": " + std::string(reason),
        "exchanges");
}

bool ExchangeNode::hasExchangeableChild() const {
    return std::ranges::any_of(_children, &ExchangeNode::isExchangeable);
}
bool ExchangeNode::hasClaimableChild() const {
    // Searches all levels below, unlike hasExchangeableChild, which asks the direct children
    // alone.
    return std::ranges::any_of(_children,
                               [](auto* child) { return child->isClaimable() || child->hasClaimableChild(); });
}
ExchangeNode* ExchangeNode::firstActiveChild() const {
    // Only the rules count here, so the child found may still have a requirement that the player
    // can't meet.
    auto found = std::ranges::find_if_not(_children, &ExchangeNode::isLockedByRules);
    return found == _children.end() ? nullptr : *found;
}

void ExchangeNode::claim(ServerRequest::Callback onBeforeProcess, ServerRequest::Callback onAfterProcess) const {
    claim(false, std::move(onBeforeProcess), std::move(onAfterProcess));
}
void ExchangeNode::claim(bool claimAllAvailable, ServerRequest::Callback onBeforeProcess,
                         ServerRequest::Callback onAfterProcess) const {
    // Nothing in the node changes here; it only passes on the ids, the flag and both callbacks.
    ServerBase::ExchangesComplete(_exchange.typeRow()->id(), typeId(), claimAllAvailable, std::move(onBeforeProcess),
                                  std::move(onAfterProcess));
}

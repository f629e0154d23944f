#include "data/ml/node.hpp"

#include "base/value/contents.hpp"
#include "base/value/convert.hpp"
#include "data/ml/context.hpp"
#include "data/ml/detail/parsed.hpp"
#include "data/ml/leaf.hpp"
#include "data/ml/value_lookup.hpp"

std::shared_ptr<TabulonMLNode> TabulonMLNode::make(const Text& text, float level, TabulonObject* who,
                                                   const List& vars) {
    if (std::optional<int32_t> number = Convert::integer32(text)) {
        auto node = make(List(), level, who, vars);
        node->ml = text;
        node->_forceResult = *number;
        return node;
    }
    Value parsed = parsedJson(text);
    auto node = make(listIn(parsed), level, who, vars);
    node->ml = text.empty() ? Text("[]") : text;
    return node;
}

std::shared_ptr<TabulonMLNode> TabulonMLNode::make(const List& tokens, float level, TabulonObject* who,
                                                   const List& vars) {
    std::shared_ptr<TabulonMLNode> node(new TabulonMLNode(std::make_shared<MLContext>(level, who, vars)));
    node->addTokens(tokens);
    return node;
}

void TabulonMLNode::addTokens(const List& items) {
    for (const Value& item : items) addToken(item);
}

// Tokens come as maps, as texts that hold one, in lists within the list, or built already.
void TabulonMLNode::addToken(const Value& stored) {
    Value item = ValueLookup::Lookup(stored);
    if (const Text* text = item.ifText()) item = parsedJson(*text);
    if (const List* list = item.ifList()) {
        addTokens(*list);
    } else if (const TabulonMLPtr* built = item.as<TabulonMLPtr>(); built && *built) {
        merge(*built);
    } else if (const Map* data = item.ifMap()) {
        // The map belongs to a table, and a token may change: it gets its own.
        if (auto leaf = TabulonMLLeaf::make({_context, weak_from_this()}, data->copy())) _tokens.push_back(leaf);
    }
}

bool TabulonMLNode::canAfford() {
    if (forced()) return _forceResult == 1;
    return std::all_of(_tokens.begin(), _tokens.end(),
                       [](const TabulonMLPtr& token) { return !active(*token) || token->canAfford(); });
}
double TabulonMLNode::progress() {
    return forced() ? _forceResult : TabulonMLExpressionBase::progress();
}
void TabulonMLNode::charge() {
    for (const TabulonMLPtr& token : _tokens)
        if (active(*token)) token->charge();
}
void TabulonMLNode::pay() {
    for (const TabulonMLPtr& token : _tokens)
        if (active(*token)) token->pay();
}
bool TabulonMLNode::hasDisplay() {
    return std::any_of(_tokens.begin(), _tokens.end(), [](const TabulonMLPtr& token) { return token->hasDisplay(); });
}

void TabulonMLNode::addEventListeners() {
    for (const TabulonMLPtr& token : _tokens) token->addEventListeners();
}
void TabulonMLNode::removeEventListeners() {
    for (const TabulonMLPtr& token : _tokens) token->removeEventListeners();
}

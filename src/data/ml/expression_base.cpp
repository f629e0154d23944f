#include "data/ml/expression_base.hpp"

#include "base/value/contents.hpp"
#include "data/ml/context.hpp"
#include "data/ml/leaf.hpp"
#include "data/ml/node.hpp"

namespace {
template <class Measure>
double sum(const std::vector<TabulonMLPtr>& tokens, Measure measure) {
    double total = 0;
    for (const TabulonMLPtr& token : tokens) total += (token.get()->*measure)();
    return total;
}
}  // namespace

double TabulonMLExpressionBase::progress() {
    return sum(_tokens, &TabulonML::progress);
}
double TabulonMLExpressionBase::target() {
    return sum(_tokens, &TabulonML::target);
}
double TabulonMLExpressionBase::relativeOffset() {
    return sum(_tokens, &TabulonML::relativeOffset);
}

bool TabulonMLExpressionBase::active(TabulonML& token) {
    auto* leaf = dynamic_cast<TabulonMLLeaf*>(&token);
    return !leaf || leaf->active();
}

std::vector<TabulonMLPtr> TabulonMLExpressionBase::tokens() {
    std::vector<TabulonMLPtr> tokens;
    tokens.reserve(_tokens.size());
    for (const TabulonMLPtr& token : _tokens)
        if (active(*token)) tokens.push_back(token);
    return tokens;
}

Value TabulonMLExpressionBase::asArray() {
    List written;
    for (const TabulonMLPtr& token : tokens()) written.add(token->asArray());
    return written;
}

void TabulonMLExpressionBase::merge(const TabulonMLPtr& with) {
    if (dynamic_cast<TabulonMLNode*>(with.get())) {
        for (const TabulonMLPtr& token : with->tokens()) merge(token);
        return;
    }
    for (TabulonMLPtr& token : _tokens) {
        if (!active(*token) || !token->isSimilarTo(*with)) continue;
        token = ownToken(token);
        return token->merge(with);
    }
    _tokens.push_back(with);
    if (reporting()) with->activateEvents(eventFrequency());
}

// A token that came from another expression must not grow there as well.
TabulonMLPtr TabulonMLExpressionBase::ownToken(const TabulonMLPtr& token) {
    auto* leaf = dynamic_cast<TabulonMLLeaf*>(token.get());
    if (!leaf || leaf->belongsTo(*this)) return token;
    TabulonMLPtr own = leaf->copyFor(shared_from_this());
    if (reporting()) own->activateEvents(eventFrequency());
    return own;
}

void TabulonMLExpressionBase::multiplyBy(float factor) {
    _context->multiplier = factor;
}
void TabulonMLExpressionBase::setRounding(Rounding rounding) {
    _context->rounding = rounding;
}

void TabulonMLExpressionBase::dispose() {
    TabulonML::dispose();
    for (const TabulonMLPtr& token : _tokens) token->dispose();
}

// One of several

std::shared_ptr<TabulonMLExpressionOr> TabulonMLExpressionOr::make(const List& members, float level, TabulonObject* who,
                                                                   const List& vars) {
    std::shared_ptr<TabulonMLExpressionOr> made(
        new TabulonMLExpressionOr(std::make_shared<MLContext>(level, who, vars)));
    for (const Value& member : members) made->_tokens.push_back(TabulonMLNode::make(listIn(member), level, who, vars));
    return made;
}

bool TabulonMLExpressionOr::canAfford() {
    return std::any_of(_tokens.begin(), _tokens.end(), [](const TabulonMLPtr& member) { return member->canAfford(); });
}

void TabulonMLExpressionOr::charge() {
    if (_tokens.empty()) return;
    for (const TabulonMLPtr& member : _tokens)
        if (member->canAfford()) return member->charge();
    _tokens[0]->charge();
}

void TabulonMLExpressionOr::pay() {
    if (!_tokens.empty()) _tokens[0]->pay();
}

void TabulonMLExpressionOr::addEventListeners() {
    for (const TabulonMLPtr& member : _tokens) {
        member->activateEvents();
        _listening.push_back(member->onProgress.add(this, [this](TabulonML&) { sendProgress(); }));
    }
}
void TabulonMLExpressionOr::removeEventListeners() {
    _listening.clear();
    for (const TabulonMLPtr& member : _tokens) member->stopEvents();
}

#include "data/ml/tabulon_ml.hpp"

#include "base/value/convert.hpp"
#include "common/base/texts.hpp"
#include "common/game/session.hpp"
#include "common/settings/logging.hpp"
#include "data/ml/context.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/ml/node.hpp"
#include "data/ml/value_lookup.hpp"
#include "data/user/user.hpp"

MLContext::MLContext(float level, TabulonObject* object, List variables)
    : funcLevel(level), who(object ? object : Game::PreferredMe()), vars(std::move(variables)) {}

// Making

TabulonMLPtr TabulonML::Make(const Value& value, float level, TabulonObject* who, const List& vars) {
    Value found = ValueLookup::Lookup(value);
    if (const List* tokens = found.ifList()) return Make(*tokens);
    const Text* text = found.ifText();
    return TabulonMLNode::make(text ? *text : Text("0"), level, who, vars);
}
TabulonMLPtr TabulonML::Make(const List& tokens, float level, TabulonObject* who, const List& vars) {
    return TabulonMLNode::make(tokens, level, who, vars);
}

bool TabulonML::HasTabulonMLContent(std::string_view text) {
    return Helpers::IsStringClean(text);
}

TabulonMLPtr TabulonML::getClone() {
    auto* node = dynamic_cast<TabulonMLNode*>(this);
    if (node && node->forced()) return TabulonMLNode::make(ml, funcLevel(), who(), vars());
    Value written = asArray().deepCopy();
    return Make(written.ifList() ? *written.ifList() : List{written}, funcLevel(), who(), vars());
}

// What it was made for

TabulonML::TabulonML(std::shared_ptr<MLContext> context) : _context(std::move(context)) {}

TabulonObject* TabulonML::who() {
    return _context->who.get();
}
float TabulonML::funcLevel() const {
    return _context->funcLevel;
}
const List& TabulonML::vars() const {
    return _context->vars;
}
float TabulonML::eventFrequency() const {
    return _context->eventFrequency;
}

// Questions

float TabulonML::progressPercent() {
    return std::clamp(static_cast<float>(progress()) / static_cast<float>(target()), 0.f, 1.f);
}
float TabulonML::progressPercentHuman() {
    double offset = relativeOffset(), wanted = target() - offset;
    return wanted == 0 ? 1 : static_cast<float>((progress() - offset) / wanted);
}

void TabulonML::setDisplayFlags(int32_t value) {
    for (const TabulonMLPtr& token : tokens()) {
        auto* cell = dynamic_cast<TabulonMLLeafCell*>(token.get());
        if (cell && !cell->hasDisplay()) cell->data().set("display", value);
    }
}

bool TabulonML::wouldBeResolvedBy(TabulonML& other) {
    if (canAfford()) return true;
    std::vector<TabulonMLPtr> cost = tokens(), payout = other.tokens();
    if (cost.size() != 1 || payout.size() != 1) return true;
    auto* wanted = dynamic_cast<TabulonMLLeafCell*>(cost[0].get());
    auto* given = dynamic_cast<TabulonMLLeafCell*>(payout[0].get());
    if (!wanted || !given || wanted->rowKey() != given->rowKey() || wanted->rowSet() != given->rowSet() ||
        wanted->column() != given->column())
        return true;
    return target() <= progress() + other.target();
}

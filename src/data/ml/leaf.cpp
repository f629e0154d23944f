#include "data/ml/leaf.hpp"

#include <cmath>

#include "base/life/guard.hpp"
#include "base/log/log.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/game/session.hpp"
#include "data/ml/context.hpp"
#include "data/ml/detail/keys.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"

TabulonMLLeaf::TabulonMLLeaf(Origin origin, Map data) : TabulonML(std::move(origin.context)), _data(std::move(data)) {
    _parent = std::move(origin.parent);
    if (const Text* text = _data["ml"].ifText()) ml = *text;
}

TabulonMLPtr TabulonMLLeaf::copyFor(const TabulonMLPtr& expression) const {
    return make({_context, expression}, _data.copy());
}

const Value& TabulonMLLeaf::need(std::string_view key) const {
    return needKey(_data, key);
}
std::string_view TabulonMLLeaf::text(std::string_view key) const {
    return _data[key].text();
}

Text TabulonMLLeaf::typeValue(std::string_view column) const {
    TypeRowPtr row = TypeSelect::Select(text("rowSet"), need("rowKey"));
    return row ? row->getString(column) : Text();
}

bool TabulonMLLeaf::hasDisplay() {
    const Value* display = _data.find("display");
    return !display || Convert::integer32(*display) != 0;
}

// Whether it takes part

namespace {
// Tokens that look at everything anew whenever they are asked. The others remember what there was when they were made.
bool rememberNothing(const List& tokens) {
    return std::all_of(tokens.begin(), tokens.end(), [](const Value& token) {
        std::string_view type = token["type"].text();
        return (type == "cell" || type == "rowSet") && !token.ifMap()->has("object") &&
               !token.ifMap()->has("lookup_type");
    });
}
}  // namespace

bool TabulonMLLeaf::active() {
    const Value* stored = _data.find("req");
    if (!stored || !stored->ifList()) return true;
    if (_requirement && _requirement->who() == Game::PreferredMe()) return _requirement->canAfford();
    TabulonMLPtr requirement = Make(*stored->ifList());
    if (rememberNothing(*stored->ifList())) _requirement = requirement;
    return requirement->canAfford();
}

// How much, and whether that is enough

double TabulonMLLeaf::target() {
    const Value* stored = _data.find("target");
    if (!stored) return 0;
    double target = stored->number();
    if (stored->kind() != Value::Kind::Integer && stored->kind() != Value::Kind::Double) {
        Value found = getSpecial(*stored);
        if (found.kind() != Value::Kind::Double) throw GameError("no amount for a token: " + Json::write(_data));
        target = found.number();
    }
    target = target * static_cast<double>(_context->multiplier) + relativeOffset();
    switch (_context->rounding) {
        case Rounding::None:
            return target;
        case Rounding::Near:
            return target - std::remainder(target, 1.0);  // halves to the even neighbour
        case Rounding::Floor:
            return std::floor(target);
        case Rounding::Ceil:
            return std::ceil(target);
    }
    return target;
}

void TabulonMLLeaf::setTarget(double target) {
    float multiplier = _context->multiplier;
    _data.set("target", multiplier == 0 ? 0.0 : (target - relativeOffset()) / static_cast<double>(multiplier));
}

TabulonRowPtr TabulonMLLeaf::relativeRow() {
    const Value* name = _data.find("relative");
    TabulonRowSet* rowSet = name && who() ? (*who())["tabulon_ml_relative"] : nullptr;
    return rowSet ? rowSet->getOrCreateKey(Convert::text(*name)) : nullptr;
}
double TabulonMLLeaf::relativeOffset() {
    TabulonRowPtr row = relativeRow();
    return row ? row->getDouble("value") : 0;
}

bool TabulonMLLeaf::canAfford() {
    std::string_view oper = need("operator").text();
    double have = progress(), want = target();
    if (oper == ">=") return have >= want;
    if (oper == ">") return have > want;
    if (oper == "<") return have < want;
    if (oper == "<=") return have <= want;
    return oper == "=" && have == want;
}

void TabulonMLFixedLeaf::notSupported(const char* operation) const {
    throw GameError(std::string(operation) + " is not for tokens like this: " + Json::write(_data));
}

#include "data/serial/tabulon_json.hpp"

#include "base/life/guard.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "data/types/rules.hpp"

std::unique_ptr<TabulonJSON> TabulonJSON::Make(const Value& json, TabulonObject* actor) {
    Value parsed = json.ifText() ? Json::read(json.text()) : json;
    if (!parsed.ifList() && !parsed.ifMap()) parsed = Map();
    return std::unique_ptr<TabulonJSON>(new TabulonJSON(parsed, "", nullptr, actor));
}

TabulonJSON::TabulonJSON(Value source, Value index, TabulonJSON* parent, TabulonObject* actor)
    : _source(std::move(source)), _index(std::move(index)), _parent(parent), _actor(actor) {
    auto add = [this](const Value& child, Value at) {
        _children.emplace_back(new TabulonJSON(child, std::move(at), this, _actor));
    };
    if (const List* list = _source.ifList()) {
        for (const Value& item : *list) add(item, _children.size());
    } else if (const Map* map = _source.ifMap()) {
        if (const Value* rule = map->find("$zml"); rule && parent)
            _zml = Rules::make(Convert::text(*rule), 1, actor);
        else
            for (auto& [name, item] : *map) add(item, name);
    }
}
TabulonJSON::~TabulonJSON() = default;

Value TabulonJSON::value() const {
    if (_zml) return Rules::progress(*_zml);
    if (isArray()) {
        List values;
        for (auto& child : _children) values.add(child->value());
        return values;
    }
    if (isObject()) {
        Map values;
        for (auto& child : _children) values.set(Convert::text(child->_index), child->value());
        return values;
    }
    return _source;
}
Text TabulonJSON::ToString() const {
    return Convert::text(value());
}

TabulonJSON* TabulonJSON::find(const Value& index) const {
    for (auto& child : _children)
        if (child->_index == index) return child.get();
    return nullptr;
}

TabulonJSON& TabulonJSON::operator[](const Value& index) {
    if (!isArray() && !isObject()) return *this;
    TabulonJSON* child = find(isArray() ? Value(Convert::needInteger32(index)) : Value(Convert::text(index)));
    if (!child) throw GameError("there is nothing at " + Convert::text(index).string());
    return *child;
}

void TabulonJSON::setAtIndex(const Value& value, const Value& index) {
    if (!isArray() && !isObject()) return;
    if (isArray() && index.kind() != Value::Kind::Integer) throw GameError("Index must be an intereger");
    Value at = isArray() ? index : Value(Convert::text(index));
    std::unique_ptr<TabulonJSON> made(new TabulonJSON(value, at, this, _actor));
    for (auto& child : _children)
        if (child->_index == at) return child.swap(made);
    if (isArray()) throw GameError("there is nothing at " + Convert::text(index).string());
    _children.push_back(std::move(made));
}

TabulonJSON* TabulonJSON::getValueInParent(const Value& index) {
    if (_index == index) return this;
    if (TabulonJSON* child = find(index)) return child;
    return _parent ? _parent->getValueInParent(index) : nullptr;
}

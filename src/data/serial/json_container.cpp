#include "data/serial/json_container.hpp"

#include "base/life/guard.hpp"
#include "base/value/json.hpp"

JSONContainer::JSONContainer(const Value& json) : _value(json.ifText() ? Json::read(json.text()) : json) {
    if (!_value.ifList() && !_value.ifMap()) _value = {};
}

size_t JSONContainer::numberOfElements() const {
    return isList() ? _value.ifList()->size() : _value.ifMap() ? _value.ifMap()->size() : 0;
}

Value JSONContainer::getValue(std::string_view key) const {
    const Map* map = _value.ifMap();
    if (!map) return {};
    if (const Value* value = map->find(key)) return *value;
    throw GameError("there is no " + std::string(key) + " in this object");
}
Value JSONContainer::getValue(size_t index) const {
    const List* list = _value.ifList();
    if (!list) return {};
    if (index < list->size()) return (*list)[index];
    throw GameError("there is no element " + std::to_string(index) + " in this list");
}

JSONContainer JSONContainer::inner(const Value& value) {
    if (value.ifList() || value.ifMap()) return JSONContainer(value);
    throw GameError("there is neither an object nor a list");
}

#pragma once

#include "base/value/value.hpp"

// JSON as a tree to step through: container["rooms"][2].getValue("name"). Asking a list by key, or an object by place,
// gives none; a key or place that is not there throws GameError.
class JSONContainer {
public:
    explicit JSONContainer(const Value& json);  // a text is read first

    bool isList() const { return _value.ifList() != nullptr; }
    size_t numberOfElements() const;

    Value getValue(std::string_view key) const;
    Value getValue(size_t index) const;
    const List* getList() const { return _value.ifList(); }  // none for an object

    // The object or list that lies there; throws when it is neither.
    JSONContainer operator[](std::string_view key) const { return inner(getValue(key)); }
    JSONContainer operator[](size_t index) const { return inner(getValue(index)); }

private:
    static JSONContainer inner(const Value& value);
    Value _value;  // a list, a map or none
};

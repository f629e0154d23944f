#pragma once

#include <memory>
#include <vector>

#include "base/value/value.hpp"

class TabulonML;
class TabulonObject;

// JSON as a tree whose nodes know their parent and the live object they belong to. An object with the member "$zml" is
// an expression: it reads as its progress at that moment. Writing changes the tree, never the JSON it was made from.
class TabulonJSON {
public:
    // From a value or a JSON text; an empty object when it is neither an object nor a list.
    static std::unique_ptr<TabulonJSON> Make(const Value& json, TabulonObject* actor);
    ~TabulonJSON();

    TabulonObject* actor() const { return _actor; }
    TabulonJSON* parent() const { return _parent; }
    const Value& index() const { return _index; }  // its name or place in the parent; "" for a root
    bool isArray() const { return _source.ifList() != nullptr; }
    bool isObject() const { return _source.ifMap() && !_zml; }
    const Value& raw() const { return _source; }
    const std::vector<std::unique_ptr<TabulonJSON>>& children() const { return _children; }

    // Plain: with the progress of each expression in its place.
    Value value() const;
    Text ToString() const;

    // A child; throws GameError when there is none. Whatever has no children gives itself.
    TabulonJSON& operator[](const Value& index);
    bool containsKey(std::string_view key) const { return isObject() && find(key); }
    // Wraps the value and puts it there. An object takes new names, a list only the places it has.
    void setAtIndex(const Value& value, const Value& index);
    // From the nearest node upwards that has this index or is at it; or none.
    TabulonJSON* getValueInParent(const Value& index);

private:
    TabulonJSON(Value source, Value index, TabulonJSON* parent, TabulonObject* actor);
    TabulonJSON* find(const Value& index) const;

    Value _source, _index;
    TabulonJSON* _parent;
    TabulonObject* _actor;
    std::vector<std::unique_ptr<TabulonJSON>> _children;
    std::shared_ptr<TabulonML> _zml;
};

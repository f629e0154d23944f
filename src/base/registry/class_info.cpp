#include "base/registry/class_info.hpp"

#include "base/log/log.hpp"

#include <cmath>
#include <unordered_map>

namespace {
struct Classes {
    std::unordered_map<std::string_view, const ClassInfo*> byName;
    std::vector<const ClassInfo*> inOrder;
};
Classes& classes() {
    static Classes all;
    return all;
}

template <class T>
const T* named(const std::vector<T>& members, std::string_view name) {
    for (const T& member : members)
        if (name == member.name) return &member;
    return nullptr;
}
}  // namespace

ClassInfo::ClassInfo(const char* name, const ClassInfo* base, Maker maker, std::vector<Field> fields,
                     std::vector<Method> methods, std::vector<Method> functions, std::vector<Method> constructors)
    : _name(name),
      _base(base),
      _make(maker),
      _fields(std::move(fields)),
      _methods(std::move(methods)),
      _functions(std::move(functions)),
      _constructors(std::move(constructors)) {
    if (!classes().byName.emplace(name, this).second) Log::error(std::string("two classes are named ") + name);
    classes().inOrder.push_back(this);
}

const ClassInfo* ClassInfo::find(std::string_view name) {
    auto found = classes().byName.find(name);
    return found == classes().byName.end() ? nullptr : found->second;
}

const std::vector<const ClassInfo*>& ClassInfo::all() {
    return classes().inOrder;
}

bool ClassInfo::is(const ClassInfo& other) const {
    for (const ClassInfo* at = this; at; at = at->_base)
        if (at == &other) return true;
    return false;
}

Tracked* ClassInfo::make(const List& arguments) const {
    for (const Method& way : _constructors)
        if (way.parameterCount == arguments.size())
            return ConvertType<Tracked*>::read(way(nullptr, arguments), nullptr);
    if (arguments.empty() && _make) return _make();
    throw GameError(std::string(_name) + " cannot be made with " + std::to_string(arguments.size()) + " arguments");
}

const Field* ClassInfo::field(std::string_view name) const {
    for (const ClassInfo* at = this; at; at = at->_base)
        if (const Field* found = named(at->_fields, name)) return found;
    return nullptr;
}
const Method* ClassInfo::method(std::string_view name) const {
    for (const ClassInfo* at = this; at; at = at->_base)
        if (const Method* found = named(at->_methods, name)) return found;
    return nullptr;
}
const Method* ClassInfo::function(std::string_view name) const {
    for (const ClassInfo* at = this; at; at = at->_base)
        if (const Method* found = named(at->_functions, name)) return found;
    return nullptr;
}

void ClassInfo::copyFields(Tracked* to, const Tracked* from) const {
    if (_base) _base->copyFields(to, from);
    for (const Field& one : _fields) one.copy(to, from);
}

void registry::wrongKind(const char* wanted, const Value& found) {
    static const char* const kinds[] = {"nothing", "a flag", "an integer", "a number",
                                        "a text",  "a list", "a map",      "an object"};
    std::string what = kinds[static_cast<int>(found.kind())];
    if (const Text* text = found.ifText()) what += " \"" + text->string() + "\"";
    throw GameError(std::string("wants ") + wanted + ", not " + what);
}

bool registry::readFlag(const Value& value) {
    if (value.kind() == Value::Kind::Integer) return value.integer() != 0;
    if (value.kind() != Value::Kind::Flag) wrongKind("a flag", value);
    return value.flag();
}

int64_t registry::readInteger(const Value& value, int64_t least, int64_t most) {
    if (value.kind() == Value::Kind::Flag) return value.flag();
    if (value.kind() != Value::Kind::Integer) wrongKind("an integer", value);
    if (value.integer() < least || value.integer() > most) throw GameError("the integer is out of range");
    return value.integer();
}

double registry::readNumber(const Value& value) {
    if (value.kind() != Value::Kind::Integer && value.kind() != Value::Kind::Double) wrongKind("a number", value);
    return value.number();
}

#pragma once

#include "base/life/guard.hpp"
#include "base/registry/enum_info.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"

class TypeRow;
class User;

// How an argument of a command travels: as text. Flags are "1" and "0", enumerations go by their member's name, rows
// and players by their id, lists and maps as JSON.
inline Text toParameter(const Text& text) {
    return text;
}
inline Text toParameter(std::same_as<bool> auto flag) {
    return flag ? "1" : "0";
}
Text toParameter(const TypeRow& row);
Text toParameter(const User& player);
inline Text toParameter(const Map& map) {
    return Json::write(map);
}
inline Text toParameter(const List& list) {
    return Json::write(list);
}
template <class T>
    requires(std::is_arithmetic_v<T> && !std::is_same_v<T, bool>)
Text toParameter(T number) {
    return Convert::text(Value(number));
}
template <class E>
    requires std::is_enum_v<E>
Text toParameter(E member) {
    const EnumInfo* names = EnumInfo::of<E>();
    if (!names) throw GameError("an enumeration without names cannot be sent");
    return names->nameOf(static_cast<int64_t>(member));
}
template <class T>
Text toParameter(const std::vector<T>& items) {
    List list;
    for (const T& item : items) list.add(Value(item));
    return Json::write(list);
}

// Parameters of a command by their keys, for those that a table cannot express:
//   parameters({{"byType", true}, {"eventId", eventType}})
struct Parameter {
    template <class T>
    Parameter(const char* name, const T& argument) : key(name), value(toParameter(argument)) {}
    Text key, value;
};
// The caller's additional parameters go first; the command's own win.
Map parameters(std::initializer_list<Parameter> own, const Map& additional = {});
// Throws GameError when the caller has one of the command's own.
Map addParameters(const Map& additional, std::initializer_list<Parameter> own);

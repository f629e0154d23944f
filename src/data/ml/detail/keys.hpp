#pragma once

#include "base/life/guard.hpp"
#include "base/value/json.hpp"

// A member that a map of the rules language must have.
inline const Value& needKey(const Map& map, std::string_view key) {
    if (const Value* value = map.find(key)) return *value;
    throw GameError("there is no \"" + std::string(key) + "\" in " + Json::write(map));
}

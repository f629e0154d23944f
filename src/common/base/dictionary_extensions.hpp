#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "base/value/value.hpp"
#include "data/ml/tabulon_ml.hpp"

// Typed reads from maps of the game's data, in which a value may stand for another one that is looked up first.
namespace DictionaryExtensions {
// The default is for a missing key only.
Value Get(const Map& map, std::string_view key, const Value& defaultValue = {});
// Without the key or a default it is the empty expression, never none.
TabulonMLPtr GetZML(const Map& map, std::string_view key, const TabulonMLPtr& defaultValue = {});
// From a list, also as JSON; none without the key, empty when the value is no list.
std::optional<std::vector<int32_t>> GetInts(const Map& map, std::string_view key);
// With each element looked up; empty when there is no list.
List GetList(const Map& map, std::string_view key);
}  // namespace DictionaryExtensions

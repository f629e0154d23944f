#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/geometry/colour.hpp"
#include "base/value/convert.hpp"

// How the game reads the numbers and colours of its server. Other encodings are in base/codec.
namespace Helpers {
// None is 0, halves go to the even neighbour; throws GameError for what is no number.
inline int32_t ToInt32(const Value& value) {
    return Convert::needInteger32(value);
}
inline int64_t ToInt64(const Value& value) {
    return Convert::needInteger(value);
}
inline float ConvertToSingle(const Value& value) {
    return static_cast<float>(Convert::needNumber(value));
}
std::vector<int32_t> ConvertToIntList(const List& list);

// The key of a row whose key has several columns: "12|a".
Text ParseRowKey(const List& parts);

// "#RRGGBBAA"
std::string colorToString(const Colour& colour);
// Six or eight digits, with or without "#", or "255,128,0". White when it is no colour.
Colour stringToColor(std::string_view text);

// How a player's data travels to the server's safe-keeping and back: for plain ASCII, such as the JSON that the game
// writes. Nothing comes back from what is damaged.
std::string CompressString(std::string_view text);
std::optional<std::string> DecompressString(std::string_view text);
}  // namespace Helpers

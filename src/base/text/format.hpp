#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "base/value/value.hpp"

// Numbers as players read them, the same on every device and never with an exponent. Halves are rounded away from zero,
// as they look in decimals: 2.675 with two of them is "2.68". What is grouped is for players only, and has the marks of
// their language; all else has a "." before its decimals and can be read back.
namespace Format {
// Takes the marks from "1,234.5" as it is written in the player's language.
void writeLike(std::string_view example);

// The fewest digits that give the number back: "0.1", "5".
std::string number(double value);
std::string number(float value);
// With at most so many digits that count: 7 for what was worked out in single precision, 15 for the rest.
std::string general(double value, int digits = 15);

std::string fixed(double value, int decimals);
std::string grouped(double value, int decimals = 0);
std::string grouped(int64_t value);
inline std::string grouped(int value) {
    return grouped(int64_t{value});
}
// "45.67 %" for 0.4567.
std::string percent(double fraction, int decimals = 2);

// By the name of a format: "N0", "F2", "P2", "G7", "D3", or by a pattern such as "0.00", "00.0" or "#,##0.##".
std::string as(std::string_view format, const Value& value);

// Puts values into "{0}", "{1:N0}" and "{2,5}" (at least five wide; left-aligned when negative). "{{" is a brace.
// Throws GameError when a value is missing or the text is malformed.
std::string compose(std::string_view text, std::span<const Value> values);
}  // namespace Format

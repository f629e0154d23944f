#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "base/value/value.hpp"

// How one kind of value is read as another, for all of the game. Nothing comes back when it cannot be; whether that is
// a 0 or an error is up to the reader. The need… forms throw GameError.
namespace Convert {
// None is 0 and a flag 0 or 1. Halves go to the even neighbour. A text holds digits with an optional sign, and blanks
// around them.
std::optional<int64_t> integer(const Value& value);
std::optional<int32_t> integer32(const Value& value);

// As above; a text may have "," between its digits, a point and an exponent.
std::optional<double> number(const Value& value);

// A number is true unless it is 0; "true" and "false" count in any case.
std::optional<bool> flag(const Value& value);

// Always there: "" for none, "True" and "False", 5.0 as "5", lists and maps as their JSON.
Text text(const Value& value);

// A value of the wanted kind.
std::optional<Value> to(Value::Kind kind, const Value& value);

int64_t needInteger(const Value& value);
int32_t needInteger32(const Value& value);
double needNumber(const Value& value);

std::optional<int64_t> parseInteger(std::string_view text);
std::optional<double> parseNumber(std::string_view text);
// For a reader that has checked the text: nothing but digits with a "-", a point and an exponent.
std::optional<double> parsePlainNumber(std::string_view text);
}  // namespace Convert

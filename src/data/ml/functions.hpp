#pragma once

#include "base/value/value.hpp"

// Curves that are written as a short text, evaluated at a level: "linear/100/25" is 100 and 25 more for each level. A
// plain number is the same everywhere.
namespace Functions {
// Throws GameError for parameters that are missing or no numbers.
double run(const Value& method, double x);
double runInverse(const Value& method, double x);  // of "expo"; -1 for "linear", "static" and "points", else x
}  // namespace Functions

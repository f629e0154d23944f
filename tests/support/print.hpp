#pragma once

#include <ostream>

#include "base/value/json.hpp"

// Lets failing comparisons show values as JSON.
inline void PrintTo(const Value& value, std::ostream* out) {
    *out << Json::write(value);
}
inline void PrintTo(const Text& text, std::ostream* out) {
    *out << '"' << text.view() << '"';
}

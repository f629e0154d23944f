#pragma once

#include <string>
#include <string_view>

#include "base/value/value.hpp"

// JSON to values and back. Numbers without point or exponent become integers if they fit, others doubles; maps keep
// their order; equal keys and short texts are shared. Depth is limited: hostile input ends in an error, not in a crash.
namespace Json {
struct Error {
    size_t offset = 0;
    std::string message;  // empty when all is well
    size_t line = 0;      // the first is 1
};

// None when the text is not JSON.
Value read(std::string_view text, Error* error = nullptr);

// Compact; characters outside 32..126 as \uXXXX with lower-case digits. Digests depend on this form.
std::string write(const Value& value);

// Indented, for files that people read.
std::string writePretty(const Value& value);
}  // namespace Json

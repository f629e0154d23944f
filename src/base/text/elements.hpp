#pragma once

#include <cstddef>
#include <string_view>

// Text as a person counts it: a letter with its accents is one, and so is a family emoji or a flag.
namespace Elements {
size_t count(std::string_view text);

// Takes the first one off the text, which must not be empty.
std::string_view next(std::string_view& text);

// The first so many; all when there are fewer.
std::string_view first(std::string_view text, size_t count);
}  // namespace Elements

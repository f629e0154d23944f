#pragma once

#include <cstddef>
#include <string>
#include <string_view>

// UTF-8 as bytes: whether they are right, and one code point after the other. How long a text is for a person is
// answered in elements.hpp.
namespace Utf8 {
constexpr char32_t replacement = 0xfffd;

// How many bytes at the start are right.
size_t validSize(std::string_view text);
inline bool valid(std::string_view text) {
    return validSize(text) == text.size();
}

// Takes the first code point off the text, which must not be empty. A byte that begins none gives the replacement
// character and is taken alone.
char32_t next(std::string_view& text);

void append(std::string& to, char32_t code);

// In units of UTF-16, which is how input fields and the server measure.
size_t units(std::string_view text);
// The longest start of the text with at most so many units; never half a character.
std::string_view firstUnits(std::string_view text, size_t count);

std::u16string toUtf16(std::string_view text);
// Half a surrogate pair becomes the replacement character.
std::string fromUtf16(std::u16string_view text);
}  // namespace Utf8

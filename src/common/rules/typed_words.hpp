#pragma once

#include <string_view>

// What players type, for others to read. Its length counts letters as a person does; since one letter can carry
// thousands of accents, its bytes are bounded too.
namespace TypedWords {
// Readable, and no longer than so many letters.
bool fit(std::string_view text, size_t longest);
// There is nothing to see: blanks only, or characters without a picture.
bool blank(std::string_view text);
// As much of its beginning as fits.
std::string_view start(std::string_view text, size_t longest);
}  // namespace TypedWords

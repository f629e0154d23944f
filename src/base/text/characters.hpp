#pragma once

#include <string>
#include <string_view>

// What kind of character a code point is, and its other case, in all alphabets.
namespace Characters {
bool isBlank(char32_t code);  // white space of any width, line breaks too
bool isDigit(char32_t code);  // only 0 to 9
bool isLetter(char32_t code);
bool isPunctuation(char32_t code);
bool isUpper(char32_t code);

char32_t lower(char32_t code);
char32_t upper(char32_t code);  // "ß" stays, as few fonts have its capital
std::string lower(std::string_view text);
std::string upper(std::string_view text);

// The plain letter under an accent, as in "é" or "Ž"; any other character is its own.
char32_t withoutAccent(char32_t code);

// Belongs to the character before it: accents, skin tones, joiners.
bool joins(char32_t code);
}  // namespace Characters

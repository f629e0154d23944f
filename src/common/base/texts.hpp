#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/text/elements.hpp"
#include "base/value/text.hpp"

// Small questions about texts that players type and tables hold.
namespace Helpers {
// Whether it says anything: "", "[]" and "0" are how the server writes nothing.
bool IsStringClean(std::string_view text);

// As a person counts: an emoji is one.
inline int32_t getTextLength(std::string_view text) {
    return static_cast<int32_t>(Elements::count(text));
}
std::string insertEmojiAtIndex(std::string_view text, std::string_view insert, int32_t index = 0);

// Something, "@", something, ".", something.
bool isEmailValid(std::string_view email);

// The candidate that needs the fewest changes, among those that are not shorter; 0 when there is none.
size_t FindClosestMatchStringIndex(std::string_view text, std::span<const Text> candidates);
Text FindClosestMatchString(std::string_view text, std::span<const Text> candidates);
}  // namespace Helpers

// Ways to write names, and lists in texts.
namespace StringExtensions {
std::string CamelToSnake(std::string_view text);   // "myVariableName" → "my_variable_name"
std::string HumanToSnake(std::string_view text);   // "Hello big world" → "hello_big_world"
std::string HumanToPascal(std::string_view text);  // "hello big world" → "HelloBigWorld"
std::string HumanToCamel(std::string_view text);   // "hello big world" → "helloBigWorld"
std::string ToUpperFirstLetter(std::string_view text);
std::string ToLowerFirstLetter(std::string_view text);

// Whole numbers between any of the ASCII delimiters; what is none is left out.
std::vector<int32_t> ToIntArray(std::string_view text, std::string_view delimiters);

enum class Blanks { Keep, Strip };
std::string StripPunctuation(std::string_view text, Blanks blanks = Blanks::Keep);

inline bool IsNullOrEmptyType(std::string_view text) {
    return text.empty() || text == "0";
}
}  // namespace StringExtensions

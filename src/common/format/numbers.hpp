#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// Large numbers made short. Plain ones are written by the base's Format. The marks in numbers, and percentages, follow
// the player's language.
namespace Helpers {
enum class NumberToHumanFormat {
    Standard,          // "1.2 Thousand"
    TwoLine,           // the word below, in the font size
    SmallWord,         // the word behind, in the font size
    TwoLineSmallWord,  // like TwoLine
    Condensed,         // "1.2K", when the table's words are that short
};
// One decimal and a word from the table "number_groups" for a number with more digits than the cut-off.
std::string NumberToHuman(std::string_view digits, NumberToHumanFormat format = NumberToHumanFormat::Standard,
                          int32_t fontSize = 60, int32_t cutOffLength = 3);

// "1.23K"; below a thousand the number itself.
std::string KiloFormat(int64_t number, int32_t decimalPlaces = 2);

// The three digits that count, and the power of ten that they are multiplied with.
struct SigFigNumber {
    float significance = 0;
    int32_t power = 0;  // a multiple of 3

    std::string ToString() const;        // "1.2K"
    std::string ToStringPadded() const;  // "1.20K"
};
SigFigNumber SigFigs(float number);

std::string Ordinal(int32_t number);  // "21st", in English

// "50%", or with a space before the sign where the player's language has one. Without a number, what stands behind it.
std::string Percent(std::string_view number = {});
}  // namespace Helpers

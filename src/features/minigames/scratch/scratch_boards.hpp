#pragma once

#include <functional>
#include <vector>

#include "base/value/text.hpp"

// What lies under the wax. The server has chosen the win before a card opens; these lay the fields so that they show
// it, and nothing that looks like another one.
namespace ScratchBoards {
constexpr int32_t qualities = 6;

// Sixteen fruits, of which so many are cherries. Each quality has a number of them, from 5 to 10.
constexpr int32_t cherry = 7;
constexpr int32_t cherriesOf(int32_t quality) {
    return quality >= 1 && quality <= qualities ? 4 + quality : 10;
}
std::vector<int32_t> fruits(int32_t cherries);

// Nine portraits: that of the quality three times, no other one more than twice.
std::vector<int32_t> portraits(int32_t quality);

// Twelve letters, each with a prize. Those that also stand among the winning letters win theirs.
struct Letters {
    struct Field {
        Text letter;
        int32_t prize;
        bool wins;
    };
    std::vector<Text> winning;  // at least four
    std::vector<Field> fields;
};
// The prizes lie in their order; the other fields get what `decoy` gives. There is room for twelve.
Letters letters(const std::vector<int32_t>& prizes, const std::function<int32_t()>& decoy);
}  // namespace ScratchBoards

#pragma once

#include <array>
#include <bit>

#include "bingo/caller/ball.hpp"

// The thirteen ways to a bingo. Some cells of a card are one number, with a bit for each: column by column, from the
// top.
namespace bingo {
using CellSet = uint32_t;

constexpr CellSet cellBit(int column, int row) {
    return CellSet{1} << (column * side + row);
}
inline constexpr CellSet freeCell = cellBit(middle, middle);
inline constexpr CellSet wholeCard = (CellSet{1} << side * side) - 1;

// Their ids, as the tables have them too.
enum Pattern {
    BingoRow1 = 0,
    BingoColumn1 = 5,
    BingoDiagonalTopLeft = 10,
    BingoDiagonalBottomLeft,
    BingoCorners,
    BingoBlackOut,
};
inline constexpr int patternCount = BingoBlackOut;  // which is none of them

inline constexpr auto patterns = [] {
    std::array<CellSet, BingoBlackOut + 1> all{};
    for (int i = 0; i < side; ++i) {
        for (int j = 0; j < side; ++j) {
            all[static_cast<size_t>(BingoRow1 + i)] |= cellBit(j, i);
            all[static_cast<size_t>(BingoColumn1 + i)] |= cellBit(i, j);
        }
        all[BingoDiagonalTopLeft] |= cellBit(i, i);
        all[BingoDiagonalBottomLeft] |= cellBit(i, side - 1 - i);
    }
    all[BingoCorners] = cellBit(0, 0) | cellBit(0, side - 1) | cellBit(side - 1, 0) | cellBit(side - 1, side - 1);
    all[BingoBlackOut] = wholeCard;
    return all;
}();

constexpr CellSet cellsOf(int pattern) {
    return patterns[static_cast<size_t>(pattern)];
}

// Calls with the column and the row of each cell, in the order of their bits.
template <class Call>
void eachCell(CellSet cells, Call call) {
    for (; cells; cells &= cells - 1) call(std::countr_zero(cells) / side, std::countr_zero(cells) % side);
}
}  // namespace bingo

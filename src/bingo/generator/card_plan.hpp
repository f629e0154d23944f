#pragma once

#include <deque>
#include <map>
#include <span>
#include <vector>

#include "bingo/card/patterns.hpp"

// The plan of one card in a generated round: which cells will be daubed, and which must not be, so that it makes the
// planned bingos and no others. Its numbers come last, from the order of the balls.
class BingoGameGeneratorCardData {
public:
    using Numbers = std::array<std::array<int32_t, bingo::side>, bingo::side>;  // by column and row

    BingoGameGeneratorCardData(int32_t bingosTotal, std::map<int32_t, int32_t> itemsGenerated)
        : _bingosTotal(bingosTotal), _bingoCardItemsGenerated(std::move(itemsGenerated)) {}

    // In this order.
    void setupBingos(std::deque<int32_t>& patterns);
    void setupRemainingCells(int32_t requiredDaubs);
    // The first so many of the 75 balls are called; each column must find enough on both sides.
    void setupCellNums(std::span<const int32_t> ballNumbers, int32_t ballsCalled);

    int32_t bingosTotal() const { return _bingosTotal; }
    const std::map<int32_t, int32_t>& itemsGenerated() const { return _bingoCardItemsGenerated; }  // by kind of prize
    bool daubbed(int column, int row) const { return _daubbedList & bingo::cellBit(column, row); }
    bool blocked(int column, int row) const { return _blockedList & bingo::cellBit(column, row); }
    int32_t daubsSet() const { return std::popcount(_daubbedList); }
    int32_t daubsInColumn(int column) const;
    const Numbers& cellNums() const { return _cellNums; }
    const std::vector<int32_t>& ballsThatWillBeCalled() const { return _ballsThatWillBeCalled; }

    void log(int32_t cardId) const;
    void logCellNums(int32_t cardId) const;

private:
    void block(int pattern);
    std::string logHead(int32_t cardId) const;

    int32_t _bingosTotal;
    std::map<int32_t, int32_t> _bingoCardItemsGenerated;
    bingo::CellSet _daubbedList = 0, _blockedList = 0;
    Numbers _cellNums{};
    std::vector<int32_t> _ballsThatWillBeCalled;
};

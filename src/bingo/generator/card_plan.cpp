#include "bingo/generator/card_plan.hpp"

#include "common/base/chance.hpp"
#include "common/settings/logging.hpp"

using bingo::CellSet;

namespace {
CellSet columnCells(int column) {
    return bingo::cellsOf(bingo::BingoColumn1 + column);
}

CellSet anyOf(CellSet cells) {
    for (int32_t skip = Helpers::Random(0, std::popcount(cells)); skip > 0; --skip) cells &= cells - 1;
    return cells & -cells;
}
}  // namespace

void BingoGameGeneratorCardData::setupBingos(std::deque<int32_t>& patterns) {
    for (int32_t i = 0; i < _bingosTotal; ++i) {
        if (patterns.empty()) {
            Helpers::LogWarning("Bingo Game Gen Warning: Trying to add a bingo but no type has been set.");
            continue;
        }
        _daubbedList |= bingo::cellsOf(patterns.front()) & ~bingo::freeCell;
        patterns.pop_front();
    }
    for (int pattern = bingo::patternCount; pattern-- > 0;) block(pattern);
}

// One blocked cell often serves several patterns. A pattern that the planned ones cover cannot be blocked.
void BingoGameGeneratorCardData::block(int pattern) {
    CellSet cells = bingo::cellsOf(pattern), candidates = cells & ~_daubbedList & ~bingo::freeCell;
    if (!candidates || (cells & _blockedList)) return;
    if (pattern >= bingo::BingoDiagonalTopLeft) {
        _blockedList |= anyOf(candidates);
        return;
    }

    // A line takes the cell at which the crossing line has the fewest.
    CellSet best = 0;
    int fewest = 0;
    bingo::eachCell(candidates, [&](int column, int row) {
        CellSet crossing = pattern < bingo::BingoColumn1 ? columnCells(column) : bingo::cellsOf(bingo::BingoRow1 + row);
        int count = std::popcount(crossing & _blockedList);
        if (best && (count > fewest || (count == fewest && Helpers::Random(0, 2) != 1))) return;
        best = bingo::cellBit(column, row);
        fewest = count;
    });
    _blockedList |= best;
}

void BingoGameGeneratorCardData::setupRemainingCells(int32_t requiredDaubs) {
    for (; requiredDaubs > 0; --requiredDaubs) {
        std::vector<CellSet> columns;
        for (int column = 0; column < bingo::side; ++column)
            if (CellSet free = columnCells(column) & ~(_daubbedList | _blockedList | bingo::freeCell))
                columns.push_back(free);
        if (columns.empty()) return;
        _daubbedList |= anyOf(Helpers::RandomElement(columns));
    }
}

int32_t BingoGameGeneratorCardData::daubsInColumn(int column) const {
    return std::popcount(_daubbedList & columnCells(column));
}

void BingoGameGeneratorCardData::setupCellNums(std::span<const int32_t> ballNumbers, int32_t ballsCalled) {
    for (int column = 0; column < bingo::side; ++column) {
        std::vector<int32_t> will, wont;
        for (int32_t place = 0; int32_t number : ballNumbers) {
            if (CalledBall::of(number).column == column) (place < ballsCalled ? will : wont).push_back(number);
            ++place;
        }
        Helpers::Shuffle(will);
        Helpers::Shuffle(wont);
        for (int row = 0; int32_t& number : _cellNums[static_cast<size_t>(column)]) {
            bool called = daubbed(column, row++);
            std::vector<int32_t>& from = called ? will : wont;
            if (from.empty()) throw GameError("the order of the balls does not fit a card's plan");
            number = from.back();
            from.pop_back();
            if (called) _ballsThatWillBeCalled.push_back(number);
        }
    }
}

std::string BingoGameGeneratorCardData::logHead(int32_t cardId) const {
    return "\n Bingo Card Data " + std::to_string(cardId) + "\n Card bingos total " + std::to_string(_bingosTotal) +
           "\n ";
}

void BingoGameGeneratorCardData::log(int32_t cardId) const {
    std::string text = logHead(cardId);
    for (int row = 0; row < bingo::side; ++row) {
        for (int column = 0; column < bingo::side; ++column) text += daubbed(column, row) ? "X " : "0 ";
        text += "\n ";
    }
    Helpers::Log(text);
}

void BingoGameGeneratorCardData::logCellNums(int32_t cardId) const {
    std::string text = logHead(cardId);
    for (size_t row = 0; row < bingo::side; ++row) {
        for (auto& column : _cellNums) text += "| " + std::to_string(column[row]) + " |";
        text += "\n ";
    }
    Helpers::Log(text);
}

#pragma once

#include <bitset>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// Which of a puzzle's twenty pieces have been found. Rows tell it as "12_0_34": each piece by a code, its row and its
// column, counted from the upper left.
class PuzzlePieces {
public:
    static constexpr int rows = 4, columns = 5, total = rows * columns;

    struct Cell {
        int row = 0, column = 0;

        static Cell of(int32_t code) { return {code / 10, code % 10}; }
        bool inside() const { return row >= 0 && row < rows && column >= 0 && column < columns; }
        int32_t code() const { return row * 10 + column; }
        std::string key() const { return {static_cast<char>('0' + row), static_cast<char>('0' + column)}; }  // "04"
        bool operator==(const Cell&) const = default;
    };
    static const std::vector<Cell>& cells();  // all, row after row

    PuzzlePieces() = default;
    explicit PuzzlePieces(std::string_view progress);

    void add(Cell cell) { _found.set(index(cell)); }
    bool has(Cell cell) const { return _found.test(index(cell)); }
    int count() const { return static_cast<int>(_found.count()); }
    bool complete() const { return _found.all(); }
    std::vector<Cell> missing() const;
    bool operator==(const PuzzlePieces&) const = default;

private:
    static size_t index(Cell cell) { return static_cast<size_t>(cell.row * columns + cell.column); }

    std::bitset<total> _found;
};

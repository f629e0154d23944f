#include "data/user/puzzle_pieces.hpp"

#include "base/text/strings.hpp"
#include "base/value/convert.hpp"

const std::vector<PuzzlePieces::Cell>& PuzzlePieces::cells() {
    static const std::vector<Cell> all = [] {
        std::vector<Cell> made;
        for (int row = 0; row < rows; ++row)
            for (int column = 0; column < columns; ++column) made.push_back({row, column});
        return made;
    }();
    return all;
}

PuzzlePieces::PuzzlePieces(std::string_view progress) {
    for (std::string_view part : Strings::split(progress, "_")) {
        Cell cell = Cell::of(static_cast<int32_t>(Convert::parseInteger(part).value_or(-1)));
        if (cell.inside()) add(cell);
    }
}

std::vector<PuzzlePieces::Cell> PuzzlePieces::missing() const {
    std::vector<Cell> open;
    for (Cell cell : cells())
        if (!has(cell)) open.push_back(cell);
    return open;
}

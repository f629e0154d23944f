/*
 * Keeps a bingo card as rows in its owner's data, so the state of the card is the status column of
 * its 25 cells. Dealing replaces all cells, daubing moves one open cell to waiting, and confirming
 * moves every waiting cell on. The other methods only read.
 */
#include "server/commands/clubs/club_card.hpp"

#include <algorithm>
#include <numeric>

#include "base/time/random.hpp"

void ClubCard::deal() {
    constexpr int32_t rows = 5, ofAColumn = 15, middle = 2;
    _cells.reset();
    for (int32_t column = 0; column < 5; ++column) {
        // Column 2, for example, draws from 31 to 45. Shuffling the whole run and taking the first
        // five keeps a column free of duplicates.
        std::vector<int32_t> balls(ofAColumn);
        std::iota(balls.begin(), balls.end(), column * ofAColumn + 1);
        Random::current().shuffle(balls);
        for (int32_t row = 0; row < rows; ++row) {
            bool free = column == middle && row == middle;
            TabulonRowPtr cell = _cells.getOrCreate(Text(std::string(1, "BINGO"[column])), row);
            cell->set("value", free ? 0 : balls[static_cast<size_t>(row)]);
            cell->set("status", free ? "Confirmed" : "Open");
        }
    }
}

bool ClubCard::daub(int32_t ball, const Text& caller) {
    for (TabulonRow& cell : &_cells)
        if (cell.getInt("value") == ball && cell.getString("status") == "Open") {
            cell.set("status", "Daubed");
            cell.set("daubed_by", caller);
            return true;
        }
    return false;
}

int32_t ClubCard::confirm() {
    int32_t waiting = 0;
    for (TabulonRow& cell : &_cells)
        if (cell.getString("status") == "Daubed") {
            cell.set("status", "Confirmed");
            ++waiting;
        }
    return waiting;
}

std::vector<int32_t> ClubCard::open() const {
    std::vector<int32_t> balls;
    for (TabulonRow& cell : &_cells)
        if (cell.getString("status") == "Open") balls.push_back(cell.getInt("value"));
    return balls;
}

bool ClubCard::full() const {
    // Without dealt() a card that has no cells would pass as full, since 0 equals 0.
    return dealt() && _cells.where("status", "=", "Confirmed")->count() == _cells.count();
}

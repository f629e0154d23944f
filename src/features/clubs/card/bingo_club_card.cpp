#include "features/clubs/card/bingo_club_card.hpp"

#include "common/game/session.hpp"
#include "data/user/user.hpp"

namespace {
TabulonRowSetPtr cellsWith(const char* status) {
    return (*Game::Me())["club_card_cells"]->where("status", "=", status);
}
}  // namespace

BingoCardCell& BingoClubCard::cellAt(char letter, int row) {
    std::unique_ptr<BingoCardCell>& cell = _cells[std::string(1, letter) + "_" + std::to_string(row)];
    if (cell) return *cell;
    TabulonRowPtr stored = ClubCardRows::at(letter, row);
    cell = std::make_unique<BingoCardCell>(*this, letter, stored ? stored->getInt("value") : 0, row);
    if (stored && stored->getString("status") == "Confirmed") cell->requestDaub(BingoCardCell::Reason::Club);
    return *cell;
}

TabulonRowPtr ClubCardRows::at(char letter, int row) {
    return (*Game::Me())["club_card_cells"]->get(Text(std::string(1, letter)), row);
}

std::vector<TabulonRowPtr> ClubCardRows::daubed() {
    return cellsWith("Daubed")->sort<int32_t>("value");
}

bool ClubCardRows::allConfirmed() {
    size_t all = (*Game::Me())["club_card_cells"]->count();
    return all > 0 && cellsWith("Confirmed")->count() == all;
}

bool ClubCardRows::full() {
    return cellsWith("Open")->count() == 0;
}

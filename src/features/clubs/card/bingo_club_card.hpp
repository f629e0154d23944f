#pragma once

#include <map>
#include <memory>
#include <string>

#include "bingo/card/bingo_card_cell.hpp"
#include "data/live/row.hpp"

// The player's card of the club, on which all members play: the rows "club_card_cells", as the round's cells know a
// card. It keeps no score. A cell that the player has seen daubed is so from the start; one that a call has hit since
// waits for whoever shows it.
class BingoClubCard : public IBingoCard {
public:
    int32_t bingoRank() const override { return 1; }
    int32_t bingoXp() const override { return 1; }
    BingoStatus bingoStatus() const override { return BingoStatus::NoBingo; }
    bool playerActive() const override { return false; }
    BingoCardCell& cellAt(char letter, int row) override;  // the same each time
    void hidePrize(int32_t) override {}
    void freeDaub() override {}
    void wasDaubbed(BingoCardCell&) override {}
    void dispose() override { _cells.clear(); }
    void addUpXp(int32_t) override {}

private:
    std::map<std::string, std::unique_ptr<BingoCardCell>> _cells;
};

// The player's rows of the card.
namespace ClubCardRows {
TabulonRowPtr at(char letter, int row);  // or none
// Hit by a call that the player has not been shown yet, by their numbers.
std::vector<TabulonRowPtr> daubed();
bool allConfirmed();
// Nothing is left to be called, and the server refuses a call: others may have filled the card a moment ago.
bool full();
}  // namespace ClubCardRows

#pragma once

#include <vector>

#include "data/user/user.hpp"

// The card on which a person plays with his club: 24 numbers and the free middle. A number is "Open", "Daubed" by
// somebody's call, and "Confirmed" once the player's game has shown it.
class ClubCard {
public:
    explicit ClubCard(User& owner) : _cells(*owner["club_card_cells"]) {}

    void deal();  // a new one
    bool dealt() const { return _cells.count() > 0; }
    // False when the number is not on it, or is daubed already.
    bool daub(int32_t ball, const Text& caller);
    int32_t confirm();  // how many were waiting
    std::vector<int32_t> open() const;
    bool full() const;  // and all shown

private:
    TabulonRowSet& _cells;
};

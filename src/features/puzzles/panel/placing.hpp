#pragma once

#include "base/life/callback.hpp"
#include "data/live/row.hpp"
#include "data/user/puzzle_pieces.hpp"

// Puts the pieces that the player has in hand into his puzzle, before his eyes. For the lobby, between its pop-ups.
namespace PuzzlePlacing {
int32_t piecesInHand();
bool possible();  // as far as is known: the puzzle may still have to be fetched
void run(Action done);

// In a round: each piece flies from the card that has found it. `pieces` go card after card; more than were found stay.
void fromCards(const TabulonRowPtr& puzzle, std::vector<PuzzlePieces::Cell> pieces, Action done);
}  // namespace PuzzlePlacing

#pragma once

#include "base/life/callback.hpp"

// Puts the pieces that the player has in hand into his puzzle, before his eyes. For the lobby, between its pop-ups.
namespace PuzzlePlacing {
int32_t piecesInHand();
bool possible();  // as far as is known: the puzzle may still have to be fetched
void run(Action done);
}  // namespace PuzzlePlacing

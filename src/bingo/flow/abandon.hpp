#pragma once

namespace bingo {
// The round cannot go on: back to the lobby, which tells the player that something went wrong.
void abandonRound();
}  // namespace bingo

#pragma once

#include "base/life/event.hpp"

class ServerRequest;

namespace bingo {
// By a lobby as it opens. If the last round or a bonus game was cut off, fetches what that still owes him, and shows
// it.
void restoreInterruptedRound(Action next);
// The answer to his leaving a round: the next lobby shows what that has paid.
void tellInLobby(const ServerRequest& left);
}  // namespace bingo

#pragma once

#include "base/life/event.hpp"

namespace bingo {
// By a lobby as it opens. If the last round was cut off, fetches its stake and what it had won, and shows that.
void restoreInterruptedRound(Action next);
}  // namespace bingo

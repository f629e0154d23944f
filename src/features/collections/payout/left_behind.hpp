#pragma once

#include "base/life/event.hpp"

class Tracked;

namespace LeftBehind {
// The server keeps what the player had earned, but not claimed, when its day, season or letter ended. Shows it, and
// goes on when he has taken it; at once when there is nothing.
void handOver(const Tracked& owner, Action next);
// The same when something has only just ended, and the device may not know yet that it left anything.
void fetch(const Tracked& owner, Action next);
}  // namespace LeftBehind

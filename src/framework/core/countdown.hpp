#pragma once

#include <string>

#include "framework/core/ticking_timer.hpp"

// What countdowns are made of. Moments are seconds of the server's clock.

// Calls at once, and then each second.
TickingTimer eachSecond(const Tracked* owner, Action call);

// "2d 5h", "4m 12s", and "…" when it has come: what follows is on its way.
std::string timeUntil(int64_t moment);

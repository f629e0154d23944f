#pragma once

#include "base/value/text.hpp"

// One moment that has earned or cost points, for the room to show.
struct ScoringEvent {
    int32_t points = 0;
    Text message = {};     // "+10", "+35 Bonus", "DoublePoints", "DoublePayout", "-5", "First Bingo!" or empty
    Text descriptor = {};  // "Daub", "BadDaub", "Bingo", "Instant Win" or "Black Out"
    int32_t totalPoints = 0;
};

#pragma once

#include <cstdint>
#include <memory>

#include "base/life/found.hpp"

class TypeRow;

// How far the player's XP have come within one level, by its row of "levels". Past the table's end it is the last.
struct LevelProgress {
    explicit LevelProgress(int32_t level);

    bool canRise() const;           // he has the XP, and there is a level above
    float share(int32_t xp) const;  // of the bar; whole for the last level, behind which none waits

    Kept<TypeRow> row;
    bool highest = false;
    int32_t reached = 0, required = 0;
};

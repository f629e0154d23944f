#pragma once

#include <cstdint>

// Announced when the player has risen and was paid for it.
struct LevelReached {
    int32_t level;
};

#pragma once

#include <array>
#include <cstdint>

#include "base/life/world.hpp"

// How far an event's track stood when the player last saw it. Whoever shows the track writes this down; after a round
// it tells whether there is anything new to show.
namespace ShownMilestones {
inline const PerWorld<int32_t> pieces;                    // of a plain track
inline const PerWorld<std::array<int32_t, 3>> Collected;  // of each tier
}  // namespace ShownMilestones

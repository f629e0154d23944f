#pragma once

#include <string>

// Lengths of time as countdowns and lists show them, in the player's language. Seconds are rounded, halves to the even
// neighbour.
namespace Helpers {
enum class UnitNames { Short, Long };

// The largest units that are not 0, at most so many: "1h 2m", "1 Hour 2 Minutes".
std::string TimeToHuman(double seconds, int32_t sigFigs = 2, UnitNames names = UnitNames::Short);

// "1:02:05", "2:05"; whole days are left out.
std::string TimeToClock(double seconds);
}  // namespace Helpers

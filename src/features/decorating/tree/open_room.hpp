#pragma once

#include <cstdint>
#include <map>

class TabulonML;

// The first room of the player's season that lacks a piece. He finds what it takes more often than other supplies. What
// stands already is made again, or swapped away, only of what this room and all behind it leave over, so that whoever
// makes all that is ready need not wait longer for the last one.
namespace OpenRoom {
std::map<int32_t, int32_t> takes();   // for all pieces that it lacks; each supply's id and amount
int32_t leavesOver(TabulonML& cost);  // how often a cost in supplies can be paid when those have been put by
}  // namespace OpenRoom

#pragma once

#include <cstdint>

// The Daily Gift in numbers, on a device as on the practice server.
namespace DailyGift {
// With the economy's multiplier, and what a VIP gets on top.
struct Amounts {
    int32_t total, base;
    int32_t bonus() const { return total - base; }
};
Amounts amountsAt(int32_t level);  // beyond the last level, that of the last
int32_t growth(int32_t from, int32_t to);

int32_t secondsLeft();  // 0 when it is due; below 0 for a player who has none
}  // namespace DailyGift

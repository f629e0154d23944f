#pragma once

#include <cstdint>

// The game server's clock, on which all of the game is timed: offers, events, countdowns, the end of the day. Replies
// set it; between them it goes on with the device's clock, whose own time it shows until the first reply.
namespace ServerTime {
// Whole seconds since 1970 UTC.
int32_t Now();
inline int32_t get() {
    return Now();
}
double NowAccurate();
inline double getAccurate() {
    return NowAccurate();
}

int32_t getDay();          // days since 1970
int32_t TimeToEndOfDay();  // seconds until midnight UTC, never 0

void set(int64_t time);
// What a reply says of the time, and when it was asked for by this clock. One that was long on its way knows no better:
// no countdown goes back for it.
void hear(int64_t time, int64_t askedAt);
}  // namespace ServerTime

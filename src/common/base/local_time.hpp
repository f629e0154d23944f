#pragma once

#include <cstdint>

// The device's time in seconds since 1970 as it was when the player signed in, moved on by the time that has passed
// since: whoever turns the device's clock while playing changes nothing.
namespace LocalTime {
void set(int64_t time);

int32_t get();
double getAccurate();
int32_t getDay();          // since 1970
int32_t TimeToEndOfDay();  // seconds to the next midnight in UTC; a whole day at midnight
}  // namespace LocalTime

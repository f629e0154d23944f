/*
 * Keeps a start time and the clock's reading at that moment, and works out the present from both.
 */
#include "common/base/local_time.hpp"

#include "base/life/world.hpp"
#include "base/time/clock.hpp"

namespace {
constexpr int32_t secondsPerDay = 86400;

struct State {
    int64_t time = 0;
    double setAt = 0;
};
PerWorld<State> state;
}  // namespace

void LocalTime::set(int64_t time) {
    *state = {time, Clock::current().realTime()};
}
int32_t LocalTime::get() {
    return static_cast<int32_t>(static_cast<int64_t>(getAccurate()));
}
double LocalTime::getAccurate() {
    // Set to 1000 when the clock read 50, it gives 1030 when the clock reads 80.
    return static_cast<double>(state->time) + Clock::current().realTime() - state->setAt;
}
int32_t LocalTime::getDay() {
    return get() / secondsPerDay;
}
int32_t LocalTime::TimeToEndOfDay() {
    return secondsPerDay - get() % secondsPerDay;
}

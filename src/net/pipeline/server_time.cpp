#include "net/pipeline/server_time.hpp"

#include "base/life/world.hpp"
#include "base/time/clock.hpp"

namespace {
constexpr int32_t secondsOfDay = 86400;

struct State {
    int64_t setTo = 0;
    double setAt = 0;  // by the device's clock
};
PerWorld<State> state;

double sinceSet() {
    return Clock::current().utc() - state->setAt;
}
}  // namespace

int32_t ServerTime::Now() {
    auto elapsed = static_cast<int64_t>(sinceSet());
    return static_cast<int32_t>(static_cast<uint64_t>(state->setTo) + static_cast<uint64_t>(elapsed));
}
double ServerTime::NowAccurate() {
    return sinceSet() + static_cast<double>(state->setTo);
}
int32_t ServerTime::getDay() {
    return Now() / secondsOfDay;
}
int32_t ServerTime::TimeToEndOfDay() {
    return secondsOfDay - Now() % secondsOfDay;
}
void ServerTime::set(int64_t time) {
    *state = {time, Clock::current().utc()};
}
void ServerTime::hear(int64_t time, int64_t askedAt) {
    bool mayBeRight = state->setTo != 0 && askedAt <= time && time < Now();
    if (!mayBeRight) set(time);
}

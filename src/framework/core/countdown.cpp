#include "framework/core/countdown.hpp"

#include "common/format/durations.hpp"
#include "net/pipeline/server_time.hpp"

TickingTimer eachSecond(const Tracked* owner, Action call) {
    return {owner, 1, std::move(call), 0, {}, TickingTimer::Start::AtOnce};
}

std::string timeUntil(int64_t moment) {
    int64_t left = moment - ServerTime::Now();
    return left > 0 ? Helpers::TimeToHuman(static_cast<double>(left)) : "…";
}

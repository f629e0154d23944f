#include "framework/core/countdown.hpp"

#include <algorithm>

#include "common/format/durations.hpp"
#include "net/pipeline/server_time.hpp"

TickingTimer eachSecond(const Tracked* owner, Action call) {
    return {owner, 1, std::move(call), 0, {}, TickingTimer::Start::AtOnce};
}

std::string timeUntil(int64_t moment) {
    return Helpers::TimeToHuman(static_cast<double>(std::max<int64_t>(0, moment - ServerTime::Now())));
}

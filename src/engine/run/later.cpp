#include "engine/run/later.hpp"

#include "base/time/clock.hpp"
#include "engine/run/inbox.hpp"

namespace {
void wait(std::function<void()> call, double end) {
    Inbox::current()->post([call = std::move(call), end]() mutable {
        if (Clock::current().realTime() < end)
            wait(std::move(call), end);
        else
            call();
    });
}
}  // namespace

void later(std::function<void()> call, double seconds) {
    wait(std::move(call), seconds > 0 ? Clock::current().realTime() + seconds : 0);
}

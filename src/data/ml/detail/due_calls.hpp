#pragma once

#include <algorithm>

#include "base/life/event.hpp"
#include "common/game/deferred.hpp"
#include "net/pipeline/server_time.hpp"

// A report that is due at moments of the server's clock which are known in advance, and which can be called off.
class DueCalls {
public:
    explicit operator bool() const { return _report != nullptr; }
    void begin(Action report) { _report = std::make_shared<Action>(std::move(report)); }
    void at(double moment) { wait(_report, moment); }
    void end() { _report.reset(); }

private:
    // That clock may be corrected, and goes on while the device sleeps, so it is looked at from time to time.
    static void wait(const std::weak_ptr<Action>& report, double moment) {
        constexpr double longest = 10;
        Game::DelayedCallback(
            [report, moment] {
                std::shared_ptr<Action> due = report.lock();
                if (due) ServerTime::Now() < moment ? wait(report, moment) : (*due)();
            },
            std::clamp(moment - ServerTime::NowAccurate(), 0.0, longest));
    }

    std::shared_ptr<Action> _report;
};

#pragma once

#include "base/life/event.hpp"
#include "common/game/deferred.hpp"

// A report that is due at moments which are known in advance, and which can be called off.
class DueCalls {
public:
    explicit operator bool() const { return _report != nullptr; }
    void begin(Action report) { _report = std::make_shared<Action>(std::move(report)); }
    void in(double seconds) {
        Game::DelayedCallback(
            [report = std::weak_ptr(_report)] {
                if (std::shared_ptr<Action> due = report.lock()) (*due)();
            },
            seconds);
    }
    void end() { _report.reset(); }

private:
    std::shared_ptr<Action> _report;
};

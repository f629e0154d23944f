#pragma once

#include <memory>

#include "base/life/event.hpp"

// Calls back every so many seconds of game time, across screens: labels that count down, one-shot timers for offers
// that end. It runs until its last repeat, until it is disposed of, or until its owner ends; letting go of this handle
// changes nothing. Ticks come with frames, never twice in one, and what a pause has left out is not caught up.
class TickingTimer {
public:
    enum class Start { AtOnce, Delayed };

    TickingTimer() = default;
    // A state may be the owner: then the ticks end when it is left. Without an owner the calls must hold what they need
    // by value. With 0 repeats there is no end. With Start::AtOnce the first tick runs within this call.
    TickingTimer(const Tracked* owner, double seconds, Action tick, int repeats = 0, Action complete = {},
                 Start start = Start::Delayed);

    void pause();
    void unpause();
    void dispose();
    bool ticking() const;  // also while paused

private:
    struct Run;
    std::shared_ptr<Run> _run;
};

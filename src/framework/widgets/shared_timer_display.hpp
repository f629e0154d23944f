#pragma once

#include "engine/text/label.hpp"
#include "framework/core/ticking_timer.hpp"

// Counts down to a moment of the server's clock: "2d 5h", "4m 12s", at last "0s", where it stays.
class SharedTimerDisplay : public Component {
    REGISTERED_CLASS
public:
    // The moment in server seconds. The callback comes with each second, and at once.
    void setCountDown(int32_t time, Action tickCallback = {});
    void dispose() { _t.dispose(); }

    // The moment as data; without one the display is hidden.
    void process(const Value& data);
    void countDownFor(int32_t seconds);  // from now on

private:
    void onDestroyed() override { dispose(); }
    void tick();

    Ref<Label> _displayTime;  // the one on this object when none is named
    TickingTimer _t;
    Action _tickCallback;
    int32_t _time = 0, _shown = -1;
};

#pragma once

#include "base/life/event.hpp"

// While something is being celebrated in the decorating dialog, all its widgets put off their answers to what changes
// in the player's rows. It is a flag and no counter: one release ends it, however often it was set. A widget below the
// dialog finds it with `object().getAbove<ListenerPause>()`.
class ListenerPause {
public:
    Event<> listenerPauseUpdated;       // it was set or released
    Event<> afterListenerPauseRelease;  // … and no listener has set it again

    bool listenersPaused() const { return _listenersPaused; }
    virtual void setPause() = 0;
    virtual void releasePause() = 0;

protected:
    ~ListenerPause() = default;

    bool _listenersPaused = false;
};

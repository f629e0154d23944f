#pragma once

#include "framework/states/mono_state_machine.hpp"

// What a screen does by itself between the player's steps, and can be asked to hold back. The lobby has MainObservers.
class ContextObservers : public MonoStateMachine {
    REGISTERED_CLASS
public:
    // Pauses add up. The action runs when the last has gone and what had waited is done; a later one replaces it.
    // Without a pause `unpause` does nothing, and its action never runs.
    virtual void pause() = 0;
    virtual void unpause(Action afterResume = {}) = 0;

    virtual bool isIdle() const = 0;  // nothing is being converted or shown; also while paused
    Event<> onObserversComplete;      // each time nothing is left to do

    // At once, or when the screen's observers have nothing left to do.
    static void whenIdle(Action call);
};

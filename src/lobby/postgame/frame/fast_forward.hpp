#pragma once

#include "framework/states/mono_state_machine.hpp"

// The hurry after a round. Tweens follow it by themselves; whoever waits by the clock asks here.
namespace FastForward {
bool chosen();                   // by the player, for all his rounds
void choose(bool on);            // from this moment on, however long the server takes
double speed();                  // while it is on
double shorten(double seconds);  // when he has chosen it
void report(bool on);            // to the analytics
}  // namespace FastForward

// A fast-forward button for any screen: while it is on, all tweens and characters run quicker. It keeps nothing.
// The frame after a round takes only its two looks from it.
class SharedFastForward : public MonoStateMachine {
    REGISTERED_CLASS
public:
    static SharedFastForward* Make();
    SharedFastForward* make() { return this; }

    void toggleFastForward();
    void disableFastForward() { setFast(false); }
    bool fastForwardEnables() const { return _fastForwardEnabled; }
    void setFastForwardVisibility(bool set);  // each hiding needs its own showing

    class StateNormal : public MonoState {};
    class StateFast : public MonoState {};

private:
    void onStarted() override;
    void setFast(bool fast);

    Ref<Object> _fastForwarButton;  // authored

    int _fastForwardHideCounter = 1;
    bool _fastForwardEnabled = false;
};

#pragma once

#include "framework/states/mono_state_machine.hpp"

class Label;

// The lobby's way to Otto's wheel. It shows how many spins wait, with gifts that are handed out there, or when the next
// free one comes.
class DailySpinLobbyButtonMachine : public MonoStateMachine {
    REGISTERED_CLASS
public:
    void tapDailySpin();

    class StateReady;
    class StateTime;

private:
    void onStarted() override;
    void update();
    void tellOfGift();

    // Authored.
    Ref<Label> _timeToSpin, _amount;
    Ref<Object> _spinIcon;
    Ref<Object> _spinDisplay;   // or none: hidden while the wheel is open
    bool _tellsOfGifts = true;  // with a toast
};

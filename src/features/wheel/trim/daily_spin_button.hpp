#pragma once

#include "framework/states/mono_state_machine.hpp"

class Button;

// The wheel's hub: stands out while it can be pressed, and lies low under a finger or while the wheel is busy.
class DailySpinButton : public MonoStateMachine {
    REGISTERED_CLASS
public:
    void interactable(bool set);
    bool interactive() const { return _interactive; }

    class StateHigh;
    class StateLow;

private:
    void onCreated() override;

    Ref<Button> _button;  // authored
    bool _interactive = true;
};

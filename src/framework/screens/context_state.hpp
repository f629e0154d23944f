#pragma once

#include "framework/states/mono_state_machine.hpp"

// Base of a screen's components that wait until the screen's opening steps are done.
class ContextState : public MonoStateMachine {
    REGISTERED_CLASS
public:
    class StateContextQueue;

protected:
    void onCreated() override;

    // The queue beside this component has ended, or there is none.
    virtual void ready() = 0;
};

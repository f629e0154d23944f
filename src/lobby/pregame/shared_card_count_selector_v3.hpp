#pragma once

#include "framework/core/mono_state_machine.hpp"

// On how many cards the player wants to play. The dialog around it shows the choice; others follow it from here.
class SharedCardCountSelectorV3 : public MonoStateMachine {
    REGISTERED_CLASS
public:
    Event<> onUpdate;  // it has changed

    int32_t cardCount() const { return _cardCount; }
    void tapCardNum(int32_t cardNum);

private:
    int32_t _cardCount = 0;
};

#pragma once

#include "framework/core/mono_state_machine.hpp"

// The shelf on which the lobby's books stand, with the library behind it. It lies below everything else on the screen.
class SharedProgressionLobbyBookShelf : public MonoStateMachine {
    REGISTERED_CLASS
public:
    static SharedProgressionLobbyBookShelf* Make();
    void make() {}

private:
    void onStarted() override;
};

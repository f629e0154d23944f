#pragma once

#include "framework/dialogs/mono_modal_animated.hpp"

// Asks the player to try again when the server cannot be reached. Everything that has failed meanwhile is tried again
// together.
class ModalConnectionError : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static ModalConnectionError* Make(Action retry);

    void tapRetry();
    void processInput() override {}  // without an answer the game could not go on

private:
    void onDestroyed() override;

    std::vector<Action> _retries;
};

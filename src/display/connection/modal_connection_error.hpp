#pragma once

#include "framework/dialogs/mono_modal_animated.hpp"

// Tells the player that the server cannot be reached. Everything that has failed meanwhile is tried again together:
// when he taps, and every few seconds anyway. It goes by itself as soon as the server answers.
class ModalConnectionError : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static ModalConnectionError* Make(Action retry);

    void tapRetry();
    void processInput() override {}  // without an answer the game could not go on

private:
    void onDestroyed() override;
    void retry();

    std::vector<Action> _retries;
    ScopedConnection _answered;
};

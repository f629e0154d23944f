#pragma once

#include "engine/scene/component.hpp"

// On a lobby: says whether it may start a celebration of its own. Whatever must not be interrupted holds a pause, and
// pauses add up.
class MainObservers : public Component {
    REGISTERED_CLASS
public:
    void pause() { ++_pauses; }
    void unpause(Action afterResume = {});  // the action runs when the last pause has gone
    bool isPaused() const { return _pauses > 0; }

private:
    int _pauses = 0;
    std::vector<Action> _afterResume;
};

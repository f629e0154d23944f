#pragma once

#include "engine/scene/component.hpp"

// On the bingo screen: steps that must happen before play begins, and one last action. A subclass adds the steps, each
// of which ends with `doNext`, and runs them.
class PreGame : public Component {
    REGISTERED_CLASS
public:
    void liveOpTutorial();  // adds the tutorial of an event's room, unless the player has seen it in this event

    void run();
    void doNext();
    void kill(Action callback = {});  // forgets all steps, and calls

protected:
    std::vector<Action> _actions;
    size_t _curActionIndex = 0;
    Action _afterPreGameAction;
};

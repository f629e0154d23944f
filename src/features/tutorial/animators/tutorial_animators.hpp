#pragma once

#include "engine/scene/component.hpp"
#include "lobby/pregame/pre_game.hpp"

class CanvasGroup;

// What screens lend to their tutorials, whose steps call it by name.

// Dims one half of a screen, so that the player looks at the other.
class MainTutorialAnimator : public Component {
    REGISTERED_CLASS
public:
    void fadeDimsLeft(bool fade) { fadeDims(_dimLeft, fade); }
    void fadeOutDimsLeft() { fadeDims(_dimLeft, false); }
    void fadeDimsRight(bool fade) { fadeDims(_dimRight, fade); }

private:
    static void fadeDims(const std::vector<Ref<CanvasGroup>>& dims, bool fade);

    std::vector<Ref<CanvasGroup>> _dimLeft, _dimRight;  // authored
};

// Lifts its object above everything, and puts it back.
class dailyRewardTutorialAnimator : public Component {
    REGISTERED_CLASS
public:
    void moveToTopMost();
    void moveBacktoParent();

private:
    Ref<Object> _parent;  // authored
};

// Plays the tutorial of an event's room, unless the player has seen it in this event, and then goes on.
class SharedLiveOpTutorial : public PreGame {
    REGISTERED_CLASS
public:
    static SharedLiveOpTutorial* Make(Action afterPreGame);  // from "shared/sharedLiveOpTutorial"
    SharedLiveOpTutorial* make(Action afterPreGame);
    void initialize();
};

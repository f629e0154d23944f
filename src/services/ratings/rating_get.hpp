#pragma once

#include "engine/scene/component.hpp"

// In a lobby: decides, as it opens, whether this is the moment to ask how the player likes the game.
class RatingGet : public Component {
    REGISTERED_CLASS
public:
    // Calls back once: when the dialog has closed, or at once when nobody is asked.
    void run(Action callback);
    static bool platformAcceptsRatings();

private:
    bool isTheMoment();

    int32_t _doNotPopupWithingSecondsOfLaunch = 300;
};

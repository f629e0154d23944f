#pragma once

#include "engine/scene/component.hpp"

// In a lobby: decides, as it opens, whether this is the moment to ask how the player likes the game. That is after a
// round in which he had a bingo, and never again in a visit in which he did not want to answer.
class RatingGet : public Component {
    REGISTERED_CLASS
public:
    // Calls back once: when the dialog has closed, or at once when nobody is asked.
    void run(Action callback);
    static bool platformAcceptsRatings();

private:
    void onStarted() override;
    bool isTheMoment();

    int32_t _doNotPopupWithingSecondsOfLaunch = 300;
    bool _comesFromBingo = false;
};

#pragma once

#include "engine/scene/component.hpp"
#include "framework/core/ticking_timer.hpp"

// On the bingo screen: says when the player's tally shall go to the server, so that a round that is cut off is not
// lost. That is every "game_autolog_freq" seconds, near the end with each ball, and on demand, until the round
// finishes.
class BingoGameLogger : public Component {
    REGISTERED_CLASS
public:
    Event<> logBingoGameData;

    void triggerLog();
    void resetTimer();
    void stop();

private:
    void onStarted() override;
    void followBalls(int32_t left);

    TickingTimer _timer;
    bool _stopped = false;
};

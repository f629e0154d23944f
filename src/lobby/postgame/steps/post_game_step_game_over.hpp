#pragma once

#include "lobby/postgame/queue/post_game_step.hpp"

// The room says "game over" and clears away; who is in a hurry skips that too. It must be the first step.
class PostGameStepGameOver : public PostGameStep {
public:
    using PostGameStep::PostGameStep;

    void run(Action callback) override;
    void skipStep(Action completeCallback) override;

private:
    void clearRoom();

    bool _cleared = false;
};

#pragma once

#include "lobby/postgame/queue/post_game_step.hpp"

// The room says "game over" and clears away, and the frame comes in. It must be the first step.
class PostGameStepGameOver : public PostGameStep {
public:
    using PostGameStep::PostGameStep;

    void run(Action callback) override;
};

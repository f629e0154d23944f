#pragma once

#include "lobby/postgame/queue/post_game_step.hpp"

// The tokens that the round has brought, by its bingos and chests. Without a story they are what it is played for.
class PostGameStepTokens : public PostGameStep {
public:
    using PostGameStep::PostGameStep;

    bool isAvailable() override { return tokens() > 0; }
    void run(Action callback) override;  // what they are good for
    bool isMoment() override { return false; }
    std::vector<PostGameNews> news() override;

private:
    int32_t tokens() const;
};

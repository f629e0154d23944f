#pragma once

#include "lobby/postgame/queue/post_game_step.hpp"

// All tokens that the round has brought, and what has paid them: its bingos, its chests, its story's book or a new
// level. Without a story they are what it is played for.
class PostGameStepTokens : public PostGameStep {
public:
    using PostGameStep::PostGameStep;

    void run(Action callback) override;  // what they are good for
    bool isMoment() override { return false; }
    std::vector<PostGameNews> news() override;

private:
    std::vector<std::pair<const char*, int32_t>> sources() const;  // each with its name among the texts
    int32_t tokens() const;
};

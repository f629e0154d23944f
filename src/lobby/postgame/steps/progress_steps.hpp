#pragma once

#include "lobby/postgame/queue/post_game_step.hpp"

class RewardMilestonesLiveOperation;

// The round's items fill the track of its event, in the dialog that the room's data name as "modal_post_game".
class PostGameStepPremiumMilestone : public PostGameStep {
public:
    using PostGameStep::PostGameStep;

    bool isAvailable() override;
    void run(Action callback) override;
    void skipStep(Action completeCallback) override;

private:
    static bool checkRegularMilestoneProgressMade(const RewardMilestonesLiveOperation& op);
    static bool checkTieredMilestoneProgressMade(const RewardMilestonesLiveOperation& op);
};

// A round with a bingo brings the Salon Pass on.
class PostGameStepDesignerPoints : public PostGameStep {
public:
    using PostGameStep::PostGameStep;

    bool isAvailable() override;
    void run(Action callback) override;
};

#pragma once

#include <array>

#include "features/passes/track/reward_milestones.hpp"
#include "lobby/postgame/queue/post_game_step.hpp"

class RewardMilestonesLiveOperation;

// The round's items fill the track of its event, in the dialog that the room's data name as "modal_post_game".
class PostGameStepPremiumMilestone : public PostGameStep {
public:
    using PostGameStep::PostGameStep;

    bool isAvailable() override;
    void run(Action callback) override;
    void skipStep(Action completeCallback) override;
    bool isMoment() override;  // a reward has opened
    void settle() override { noteCollected(); }
    std::vector<PostGameNews> news() override;

private:
    // Along one of the event's tracks, by the round.
    struct Advance {
        RewardMilestonesPtr track;
        int32_t before, now;
    };
    static std::vector<Advance> advances();
    static void noteCollected();

    std::pair<int32_t, std::array<int32_t, 3>> _notedBefore;
    std::vector<PostGameNews> _news;
    static bool checkRegularMilestoneProgressMade(const RewardMilestonesLiveOperation& op);
    static bool checkTieredMilestoneProgressMade(const RewardMilestonesLiveOperation& op);
};

// The cards of a story carry something for the event that runs, too, and so do witch's hats in a plain round. The
// event's own screens are not at hand there.
class PostGameStepEventFinds : public PostGameStep {
public:
    using PostGameStep::PostGameStep;

    bool isAvailable() override;
    void run(Action callback) override;
    bool isMoment() override { return false; }
    std::vector<PostGameNews> news() override;

private:
    int32_t finds() const;

    Text _picture;  // of what that event collects
};

// Each round brings the Salon Pass on, also one without a bingo.
class PostGameStepDesignerPoints : public PostGameStep {
public:
    using PostGameStep::PostGameStep;

    bool isAvailable() override;
    void run(Action callback) override;
    bool isMoment() override { return false; }
    std::vector<PostGameNews> news() override;
};

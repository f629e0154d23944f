#pragma once

#include "features/passes/track/reward_milestones.hpp"

// Tells rules about the shared tracks, on a device and on the practice server alike.
class TrackAnswers : public TrackLink {
public:
    MilestoneTrack* milestones(int32_t id) override;

private:
    std::vector<RewardMilestonesPtr> _given;  // rules do not keep theirs, and the shared ones can be dropped
};

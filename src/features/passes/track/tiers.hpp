#pragma once

#include "features/passes/track/reward_milestones.hpp"

// Tracks of rewards that follow one another: the next begins where one is complete.
namespace Helpers {
// The first that is not complete, with its place in the list; none, and the list's length, when all are.
RewardMilestonesPtr getCurrentRewardMilestone(const std::vector<int32_t>& listMilestones,
                                              int32_t& currentDisplayedTier);
bool completeAllMilestoneTiers(const std::vector<int32_t>& listMilestones, int32_t collected);
}  // namespace Helpers

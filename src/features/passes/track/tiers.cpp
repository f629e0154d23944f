/*
 * Finds where a player stands on a chain of tracks: one walk compares each track's own item count
 * with its final target, the other holds a single number from the caller against those targets.
 */
#include "features/passes/track/tiers.hpp"

#include <algorithm>

RewardMilestonesPtr Helpers::getCurrentRewardMilestone(const std::vector<int32_t>& listMilestones,
                                                       int32_t& currentDisplayedTier) {
    currentDisplayedTier = 0;
    for (int32_t id : listMilestones) {
        RewardMilestonesPtr track = RewardMilestones::GetRewardMilestones(id);
        if (track->getItemCount() < track->finalTarget()) return track;
        // If the first two of three tracks are complete, this ends at 2 and the third is returned.
        ++currentDisplayedTier;
    }
    return nullptr;
}

// An empty list counts as complete.
bool Helpers::completeAllMilestoneTiers(const std::vector<int32_t>& listMilestones, int32_t collected) {
    return std::all_of(listMilestones.begin(), listMilestones.end(), [=](int32_t id) {
        return collected >= RewardMilestones::GetRewardMilestones(id)->finalTarget();
    });
}

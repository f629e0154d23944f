#pragma once

#include <cstdint>
#include <vector>

class MilestoneTrack;
class ScheduledOperation;

// Tracks of rewards that follow one another: the next begins where one is complete.
namespace Helpers {
// The first that is not complete, with its place in the list; none, and the list's length, when all are.
MilestoneTrack* getCurrentRewardMilestone(const std::vector<int32_t>& listMilestones, int32_t& currentDisplayedTier);
bool completeAllMilestoneTiers(const std::vector<int32_t>& listMilestones, int32_t collected);

// The event of the round that is being played, when it has such a track.
ScheduledOperation* FindRewardMilestonesLiveOps();
// Asks the server to write to the player when he has been away from that event for long.
void setInactiveNotif();

// Whether the pass has ended, or ends within four days.
bool IsEnchantedPassReadyToRenew();
}  // namespace Helpers

#pragma once

#include "features/passes/track/reward_milestones.hpp"

// A row of "premium_milestone" with the player's part in it: an event whose tiers, each a free and a paid track with
// the same targets, are played one after the other. Tiers count from 0; one beyond the last means the last.
class EventTiers {
public:
    explicit EventTiers(int32_t premiumMilestoneId);  // throws GameError when there is none, or it has no tracks

    const TypeRowPtr& type() const { return _type; }
    const TabulonRowPtr& row() const { return _row; }
    int32_t count() const { return static_cast<int32_t>(_freeMilestoneIds.size()); }
    int32_t completed() const;
    bool bought() const;  // the collector's edition, which opens the paid tracks

    RewardMilestonesPtr free(int32_t tier) const;
    RewardMilestonesPtr paid(int32_t tier) const;
    // The ids of the tracks of all tiers before this one.
    std::span<const int32_t> freeBefore(int32_t tier) const;
    std::span<const int32_t> paidBefore(int32_t tier) const;

private:
    TypeRowPtr _type;
    TabulonRowPtr _row;
    std::vector<int32_t> _freeMilestoneIds, _paidMilestoneIds;
};

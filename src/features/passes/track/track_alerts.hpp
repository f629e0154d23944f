#pragma once

#include "features/passes/track/reward_milestones.hpp"
#include "services/alerts/alert.hpp"

// Base of the alerts that count rewards which wait on tracks.
class TrackAlert : public Alert {
public:
    void cleanUp() override { _listening.clear(); }

protected:
    // Each of these is recounted on from now.
    RewardMilestonesPtr follow(int32_t trackId);
    TabulonRowPtr followRow(std::string_view rowSet, int32_t key);

private:
    std::vector<ScopedConnection> _listening;
};

// Those of one track, while it is available.
class AlertMilestones : public TrackAlert {
public:
    explicit AlertMilestones(int32_t rewardMilestoneId);

private:
    int32_t tabulateCount() override;

    RewardMilestonesPtr _rewardMilestone;
};

// Those of an event's tiers up to the one that is played; of its paid row only when that was bought.
class AlertPrestige : public TrackAlert {
public:
    explicit AlertPrestige(int32_t premiumMilestoneId);

private:
    int32_t tabulateCount() override;

    TabulonRowPtr _row;
    std::vector<RewardMilestonesPtr> _freeMilestones, _paidMilestones;
};

// Those of the Salon Pass, in the same way.
class AlertDesignerPass : public TrackAlert {
public:
    AlertDesignerPass();

private:
    int32_t tabulateCount() override;

    TabulonRowPtr _row;
    RewardMilestonesPtr _basicTrackRewards, _premiumTrackRewards;
};

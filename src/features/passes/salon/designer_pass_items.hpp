#pragma once

#include "features/passes/targets/chicklet_paired_target.hpp"
#include "features/passes/widgets/chicklet_milestone_looping.hpp"

// One step of the Salon Pass. A tap claims all that both rows owe up to it.
class ChickletDesignerPassMilestoneTarget : public ChickletPairedTarget {
    REGISTERED_CLASS
public:
    // `onClaim` hears the target as a claim begins; `afterClaim` comes once for each, whatever has become of it.
    void init(size_t milestoneIndex, std::function<void(int32_t)> onClaim, Action afterClaim);
    void tapClaim() override;

private:
    bool ownsPaidRow() const override;

    std::function<void(int32_t)> _onClaim;
    Action _afterClaim;
};

// The prize after the last step, which those who have the pass win again and again.
class ChickletDesignerPassMilestoneLooping : public ChickletMilestoneLooping {
    REGISTERED_CLASS
public:
    Event<> onClaimBegin, onClaimEnd;

    void setMilestone(const Milestone& milestone, RewardMilestonesPtr freeMilestones,
                      RewardMilestonesPtr paidMilestones, TabulonRowPtr eventRow) override;
    void checkPremiumAccess(TabulonRow*) override;
    void tapClaim() override;
};

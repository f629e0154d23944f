#pragma once

#include "engine/motion/sequence.hpp"
#include "features/passes/targets/chicklet_paired_target.hpp"
#include "features/passes/targets/event_tiers.hpp"
#include "features/passes/widgets/chicklet_milestone_looping.hpp"

class CanvasGroup;
class SharedLiveopProgressPanelV2;

// One step of an event with tiers. A tap claims both of its rewards, and whatever earlier tiers still owe.
class ChickletPremiumMilestoneTargetV2 : public ChickletPairedTarget {
    REGISTERED_CLASS
public:
    void init(SharedLiveopProgressPanelV2& panel, const EventTiers& tiers, size_t milestoneIndex, int32_t rewardTier,
              int32_t currentActiveTier);
    void tapClaim() override;

    // For the arrival of a new tier.
    CanvasGroup& progressParentCanvas() const { return *_progressParentCanvas; }
    Sequence scaleUp();
    void startLoopingAnimations() override;

private:
    bool ownsPaidRow() const override { return _tiers->bought(); }

    // Authored.
    Ref<CanvasGroup> _progressParentCanvas;
    float _frameScaleUpDuration = 0.25f;

    Ref<SharedLiveopProgressPanelV2> _panel;
    std::optional<EventTiers> _tiers;
    int32_t _rewardTier = 0;
};

// The prize after the last paid step of the last tier, which comes again and again.
class ChickletPremiumMilestoneLooping : public ChickletMilestoneLooping {
    REGISTERED_CLASS
public:
    Event<int32_t> onClaimTarget;
    Event<> onClaimEnd;

    void setMilestoneIds(const EventTiers& tiers) { _tiers = tiers; }  // first
    void setMilestone(const Milestone& milestone, RewardMilestonesPtr freeMilestones,
                      RewardMilestonesPtr paidMilestones, TabulonRowPtr eventRow) override;
    void checkPremiumAccess(TabulonRow*) override;
    void tapClaim() override;

private:
    Ref<SharedLiveopProgressPanelV2> _panel;
    std::optional<EventTiers> _tiers;
};

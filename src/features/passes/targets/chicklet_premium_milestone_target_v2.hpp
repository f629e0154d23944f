#pragma once

#include "engine/motion/sequence.hpp"
#include "features/passes/targets/event_tiers.hpp"
#include "features/passes/widgets/chicklet_milestone_looping.hpp"

class CanvasGroup;
class Image;
class SharedLiveopProgressPanelV2;

// One step of an event with tiers: the paid reward above the free one, and between them the bar to the next step. A
// tap claims both, and whatever earlier tiers still owe.
class ChickletPremiumMilestoneTargetV2 : public MonoChicklet {
    REGISTERED_CLASS
public:
    // Of each of its two rewards.
    class StateLocked : public MonoState {};
    class StateDisplayNonClaim : public MonoState {};
    class StateDisplayIdle : public MonoState {};
    class StateReady : public MonoState {};
    class StateLoading : public MonoState {};
    class StateCollected : public MonoState {};

    void init(SharedLiveopProgressPanelV2& panel, const EventTiers& tiers, size_t milestoneIndex, int32_t rewardTier,
              int32_t currentActiveTier);
    void determineState();
    void setLoadingState(int32_t amountClaimed);
    void updateLoopingMilestoneCount();
    void tapClaim();

    // For the arrival of a new tier.
    CanvasGroup& progressParentCanvas() const { return *_progressParentCanvas; }
    void setRewardScaleZero();
    Sequence scaleUp();
    void startLoopingAnimations();

private:
    struct Reward {
        RewardMilestonesPtr track;
        const Milestone* milestone = nullptr;
        bool paid = false, customizationSet = false;
        Ref<MonoStateMachine> machine;
        Ref<MLDisplay> payout;
        Ref<Object> frame;
        ScopedConnection claims = {};
    };

    void onEnabled() override;
    void onDisabled() override;
    void setListeners();
    void showBars();
    std::string progressString(int32_t amount) const;
    bool open(const Reward& reward) const { return !reward.paid || _tiers->bought(); }
    bool claimed(const Reward& reward) const { return reward.track->lastClaim() >= _target; }
    void determineState(Reward& reward);
    bool isLastPaid() const { return _milestoneIndex + 1 >= _paid.track->milestones().size(); }

    // Authored.
    Ref<MonoStateMachine> _stateMachineFreeReward, _stateMachinePaidReward;
    Ref<MLDisplay> _payoutFree, _payoutPaid;
    Ref<Object> _frameFree, _framePaid, _frameFinal;
    Ref<Image> _fillBar, _fillBarPrevious;
    Ref<Object> _progressParentNext, _progressBarPreviousParent, _indexFrameLooping;
    Ref<Label> _textProgressNext, _textProgressPrevious;
    Ref<Label> _milestoneIndexText, _milestoneIndexTextComplete, _milestoneIndexLooping;
    Ref<CanvasGroup> _progressParentCanvas;
    float _readyScaleUp = 1.15f, _readyScaleUpDuration = 1, _frameScaleUpDuration = 0.25f;

    Ref<SharedLiveopProgressPanelV2> _panel;
    std::optional<EventTiers> _tiers;
    Reward _free, _paid;
    size_t _milestoneIndex = 0;
    int32_t _target = 0, _rewardTier = 0, _activeTier = 0;
    bool _nextLooping = false;  // after it comes the prize that repeats
    ScopedConnection _rowUpdates;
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

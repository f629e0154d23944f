#pragma once

#include "features/passes/track/reward_milestones.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Image;
class Label;
class MLDisplay;

// Base of the steps of a track with two rows: the paid reward above the free one of the same target, if there is one,
// and between them the bar to the next step. It follows the player's claims; what a tap claims is up to each kind.
class ChickletPairedTarget : public MonoChicklet {
    REGISTERED_CLASS
public:
    // Of each of its two rewards.
    class StateLocked : public MonoState {};
    class StateDisplayNonClaim : public MonoState {};
    class StateDisplayIdle : public MonoState {};
    class StateReady : public MonoState {};
    class StateLoading : public MonoState {};
    class StateCollected : public MonoState {};

    void determineState();
    void setLoadingState(int32_t amountClaimed);
    void setProgressNextMilestone();
    void updateLoopingMilestoneCount();
    void setRewardScaleZero();
    virtual void startLoopingAnimations();
    virtual void tapClaim() = 0;

protected:
    struct Reward {
        RewardMilestonesPtr track;
        const Milestone* milestone = nullptr;
        bool paid = false, customizationSet = false;
        Ref<MonoStateMachine> machine;
        Ref<MLDisplay> payout;
        Ref<Object> frame;
        ScopedConnection claims = {};
    };
    enum class Standing { Passed, Played, Ahead };  // its track, where several follow each other

    // To that target of the paid track. `accessRow` is the player's row that says whether he has bought it.
    void bind(size_t milestoneIndex, RewardMilestonesPtr free, RewardMilestonesPtr paid, TabulonRowPtr accessRow,
              Standing standing = Standing::Played);
    virtual bool ownsPaidRow() const = 0;
    bool owed(const Reward& reward) const { return open(reward) && !claimed(reward); }  // once it is reached

    Reward _free, _paid;
    int32_t _target = 0;

private:
    void onEnabled() override;
    void onDisabled() override;
    void setListeners();
    std::string progressString(int32_t amount) const;
    const Milestone* following() const;
    bool open(const Reward& reward) const { return !reward.paid || ownsPaidRow(); }
    bool claimed(const Reward& reward) const { return reward.track->lastClaim() >= _target; }
    void determineState(Reward& reward);

    // Authored.
    Ref<MonoStateMachine> _stateMachineFreeReward, _stateMachinePaidReward;
    Ref<MLDisplay> _payoutFree, _payoutPaid;
    Ref<Object> _frameFree, _framePaid, _frameFinal;
    Ref<Image> _fillBar, _fillBarPrevious;
    Ref<Object> _progressParentNext, _progressBarPreviousParent, _indexFrameLooping;
    Ref<Label> _textProgressNext, _textProgressPrevious;
    Ref<Label> _milestoneIndexText, _milestoneIndexTextComplete, _milestoneIndexLooping;
    float _readyScaleUp = 1.15f, _readyScaleUpDuration = 1;

    TabulonRowPtr _accessRow;
    size_t _milestoneIndex = 0;
    Standing _standing = Standing::Played;
    bool _nextLooping = false;  // after it comes the prize that repeats
    ScopedConnection _rowUpdates;
};

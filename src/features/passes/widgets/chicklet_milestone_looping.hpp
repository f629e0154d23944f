#pragma once

#include "features/passes/track/reward_milestones.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Label;
class MLDisplay;

// Base of the list items that stand for the prize at the end of a track, which comes again and again. It shows the
// prize and can pulse; who may claim it, and how, is up to each kind.
class ChickletMilestoneLooping : public MonoChicklet {
    REGISTERED_CLASS
public:
    class StateIdle : public MonoState {};
    class StateReady : public MonoState {};
    class StateLocked : public MonoState {};
    class StateLoading : public MonoState {};

    // `eventRow` is the player's row that says whether he has the paid track. A kind calls the base first.
    virtual void setMilestone(const Milestone& milestone, RewardMilestonesPtr freeMilestones,
                              RewardMilestonesPtr paidMilestones, TabulonRowPtr eventRow);
    virtual void checkPremiumAccess(TabulonRow*) {}
    virtual void tapClaim() {}

protected:
    void resetPayout();
    void setupListeners();
    void cleanUpListeners() { _following.disconnect(), _progress.disconnect(); }
    void startLoopingAnimations();
    void killReadyLoopingAnimation();

    // Authored.
    Ref<MLDisplay> _payout, _payoutLocked;  // the second may be none
    Ref<Object> _frameBase;
    float _readyScaleUp = 1.15f, _readyScaleUpDuration = 1;
    Ref<Label> _textDescription;

    const Milestone* _milestone = nullptr;
    RewardMilestonesPtr _freeMilestones, _paidMilestones;
    TabulonRowPtr _eventRow;

private:
    ScopedConnection _following, _progress;
};

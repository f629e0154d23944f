#pragma once

#include "features/passes/track/reward_milestones.hpp"
#include "framework/lists/mono_chicklet.hpp"

class MLDisplay;
class ModalBingoPassV2;

// One reward of the Story Pass on its tile. When it is ready a tap claims it, with all earlier ones of its row; else a
// tap tells what it is. A paid one wears a lock, which springs off when the pass is bought.
class ChickletBingoPassMilestoneReward : public MonoStateMachine {
    REGISTERED_CLASS
public:
    void init(const Milestone& milestone, RewardMilestonesPtr premiumTrack);
    void detectState();
    void tapClaim();

private:
    class StateIdle : public MonoState {};
    class StateLocked;
    class StateClaimable;
    class StateClaiming : public MonoState {};
    class StateClaimed : public MonoState {};

    void claim();

    // Authored.
    Ref<MLDisplay> _mlDisplay;
    Ref<Object> _content, _premiumLock, _unlockAnimation;
    float _loopScaleUpSize = 1.05f, _loopScaleUpDuration = 1;

    const Milestone* _reward = nullptr;
    RewardMilestonesPtr _premiumRewardMilestones;
};

// One step of it: the paid reward above the free one, on a brighter cloth once it is reached.
class ChickletBingoPassDuoRewardMilestoneTarget : public MonoChicklet {
    REGISTERED_CLASS
public:
    void init(const Milestone& basic, const Milestone& premium, ModalBingoPassV2& modal);
    void afterPassLevelUp() { _background->setActive(showBackground()); }
    bool showBackground() const;

private:
    // Authored.
    Ref<Object> _background;
    Ref<ChickletBingoPassMilestoneReward> _basicReward, _premiumReward;

    const Milestone* _basic = nullptr;
};

#pragma once

#include "engine/motion/sequence.hpp"
#include "features/passes/track/reward_milestones.hpp"
#include "lobby/postgame/queue/modal_post_game_step.hpp"

class SharedProgressManager3;

// After a round in an event with a single track: its row of rewards slides in, those that the round has reached spring
// open, and the bar fills. Nothing is claimed here. A track that was complete before shows nothing.
class ModalPostGamePremiumMilestoneStep2 : public ModalPostGameStep {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalPostGamePremiumMilestoneStep2> initialization, const Text& prefabKey);
    void make() override;
    void doSkip(Action callback) override;

private:
    void showMascot();
    void showProgress();
    void playSequence();
    void finish(double wait);

    // Authored.
    Ref<Object> _mascotAnchor, _blocker;
    Ref<CanvasGroup> _dim, _baseCanvas;  // the first may be none
    Ref<SharedProgressManager3> _progressManager3;
    float _mascotAnchorPosition = -960, _trayOffPosition = 2200;
    double _introDelay = 0.5, _endingDelay = 2, _endingDelayUnlock = 3.5, _milestoneUnlockDelay = 0.75,
           _scrollDelay = 1;
    double _fadeOutDuration = 1;
    Text _mascotPath;

    RewardMilestonesPtr _rewardMilestones;
    int32_t _amountTotal = 0, _amountPrior = 0, _rewardsUnlocked = 0;
    Sequence _playing;
    bool _skipped = false;
};

#pragma once

#include <deque>

#include "data/types/type_row.hpp"
#include "framework/states/mono_state_machine.hpp"

namespace Zolvane::Tutorial {
class Tutorial;
}

// On the bingo screen: says a word about a prize when the player wins the first of its kind, about a power-up when
// he has never used it, and about his reading glasses, when he wears them and when they are his last. Tips are short
// tutorials, the first two named by "tutorial_tip" of "cell_prizes" and "power_ups"; they play one after another, in
// the order in which they were earned, with some quiet between them. What is left unsaid when the round ends is said
// in a later one.
class ContextualTips : public MonoStateMachine {
    REGISTERED_CLASS
public:
    void checkDaubRewardTutorial(int32_t cellPrize);
    void checkPowerUpTutorial(int32_t powerUpId);

private:
    using TutorialPtr = std::shared_ptr<Zolvane::Tutorial::Tutorial>;
    class StateIdle;
    class StateRunning;
    void onCreated() override;
    void onStarted() override;
    void onDestroyed() override;
    TutorialPtr offerTipOf(const TypeRowPtr& thing);  // none when it has none, or not now
    TutorialPtr offerTip(const Text& name);
    void endWithRound();
    void doNext();
    void tutorialCallback(bool success);

    std::deque<TutorialPtr> _actions;
    TutorialPtr _playing;
    int32_t _waitingPowerUp = 0;  // for his tap, or 0
    TutorialPtr _powerUpTip;      // about that one
};

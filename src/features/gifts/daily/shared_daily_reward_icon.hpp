#pragma once

#include "framework/states/mono_state_machine.hpp"

class Button;
class Image;
class Label;
class SharedPopupText;

// The lobby's button of the Daily Gift: locked at first, then due or counting down. A tap opens the gift's dialog.
class SharedDailyRewardIcon : public MonoStateMachine {
    REGISTERED_CLASS
public:
    void tapDailyRewardButton();
    // Shows what a new level has added to the gift, and calls.
    void RewardBonusIncreaseAnimation(int32_t increaseAmount, Action callback);

    class StateLocked;
    class StateClaimable;
    class StateUnclaimable;

private:
    void onStarted() override;
    void updateTimer();

    // Authored.
    Ref<Button> _button;
    Ref<Label> _timeText, _rewardBonusText, _levelReq;
    Ref<Image> _rewardBonusArrow;
    Ref<SharedPopupText> _lockedPopupText;
    bool _ignoreSpins = false;
};

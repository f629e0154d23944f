#pragma once

#include "common/audio/clip_field.hpp"
#include "common/localization/text_localized.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/states/mono_state_machine.hpp"

class AnimationSequenceSprites;
class CanvasGroup;
class Label;
class ProgressionMascotEntrence;
class ScoreKeeping;
class SharedBingoCounter;
class SharedCardCountSelectorV3;

// The four lamps of the streak, lit as far as the player has come. It stands beside the choice of cards, under the
// offer of more daubs, where a lamp is won or all are lost, and in the streak's own dialog. Its template decides which
// parts it has; its holder starts it.
class SharedStreakBlastDisplay : public MonoStateMachine {
    REGISTERED_CLASS
public:
    // Of each lamp's own machine.
    class StateBonusActive;
    class StateBonusInActive;

    void initStreakBlastDisplay();

    // Before a round: one card does not count.
    void setCardCountSelector(SharedCardCountSelectorV3* selector);
    void onCardAmountUpdate();
    void tapMainModal();
    void tapEducation();

    // At a round's end.
    bool streakProgressReached() const;
    void updateStreakDisplay();  // lights the next lamp once the round has its bingos
    void setBingoCountDisplay();
    void playSkipReminder();
    Sequence removeQuip();
    Sequence playStreakLostSequence();

private:
    void onEnabled() override;
    void loadData();
    void educate();
    void setupStreakRewards();
    void setUpBingoListeners();
    void updateEventTimer();
    bool oneCardChosen() const;
    void playUnavailableQuip();
    void setQuip();

    void playGain(size_t slot);
    Sequence playLoss(size_t slot);
    void playLoopingReady(size_t slot);
    void killLoopingReady(size_t slot);
    void killAllLoopingRewards();

    // Authored; the lists have an entry for each lamp.
    Ref<Label> _timerText, _targetText;
    std::vector<Ref<MonoStateMachine>> _streakRewardStateMachines;
    Ref<SharedBingoCounter> _streakCounter;
    std::vector<Ref<AnimationSequenceSprites>> _popCircles;
    std::vector<Ref<CanvasGroup>> _activeBackingImage, _rewardCanvas;
    bool _animateReadyRewards = false;
    float _loopingHeight = 10, _loopingMoveDuration = 0.6f;
    Ref<ProgressionMascotEntrence> _progressionMascotEntrence;
    Ref<Object> _textParent, _textParentUnavailable, _localParentUnavailable;
    Ref<Label> _skipText;
    TextLocalized _stringLocalized;
    Ref<Object> _skipBlocker;
    float _textDuration = 0.5f;
    Ref<CanvasGroup> _displayButtonCanvas;
    float _displayButtonFadeAmount = 0.4f, _1CardNotAvailblePopDuration = 1;
    SoundClipPtr _textSoundEffect;
    bool _popEducation = false, _disableOnEnd = false;

    Ref<SharedCardCountSelectorV3> _cardCountSelector;
    ScopedConnection _followingCardCount, _awaitingMascot;
    std::vector<float> _rewardBasePositions;
    TickingTimer _eventTicker;
    int32_t _week = 0;  // that it shows
    Ref<ScoreKeeping> _scoreKeeping;
    int32_t _cardNum = 1;
    bool _educationDue = false;
    bool _unavailableTextOpen = false, _streakGained = false, _quipActive = false, _loopingAnimationPLaying = false;
};

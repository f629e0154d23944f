#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/motion/sequence.hpp"
#include "features/passes/track/reward_milestones.hpp"
#include "lobby/postgame/queue/modal_post_game_step.hpp"

class Image;
class Label;
class PolishingTextTween;

// Base of the dialogs that show after a round how far it has brought the player along a track: what he has gained
// bursts from its picture and flies to a bar, which fills target by target. Nothing is claimed here.
class ModalPostGameMilestoneFill : public ModalPostGameStep {
    REGISTERED_CLASS
public:
    void doSkip(Action callback) override;

protected:
    void hideGain();
    void showLogo(const Text& path);  // unless the template names one
    // From now on it is about this stretch of this track, whose first target is counted from where the track begins.
    void showTrack(RewardMilestonesPtr track, int32_t amountPrior, int32_t amountTotal, int32_t begin = 0);
    // Their steps are appended to what is playing.
    void playGain(const Text& sprite, int32_t gained);
    void tweenCollectionFill();
    void finish();

    virtual std::string formatted(int32_t amount) const { return std::to_string(amount); }

    Sequence _playing{this};

private:
    float fillAt(int32_t amount) const;
    int32_t sinceTarget(int32_t amount) const;
    void setMilestoneIndexTarget(int32_t amount);
    void fillTo(int32_t collected, float fill);

    // Authored.
    Ref<CanvasGroup> _canvasBurst, _baseCanvas, _dim;  // the last may be none
    Ref<Label> _gainedText, _milestoneIndexText, _textTarget;
    Ref<Image> _logo, _collectionItem, _tweenItem, _fillBar;
    Ref<Object> _milstoneIndexObject, _milstoneIndexFrameFinal, _blocker;
    Ref<PolishingTextTween> _textAquired;
    double _startInterval = 1.5, _fadeInDuration = 0.5, _tweenCurrencyDuration = 0.5, _fadeInIntervalDuration = 1;
    double _fadeOutIntervalDuration = 1, _fillBarDuration = 0.5, _rewardPopDuration = 0.35;
    double _fillBarIntervalDuration = 0.35, _endingInterval = 1;
    SoundClipPtr _startAudio, _tallyAudio, _tierCompleteAudio, _amountTweenAudio;
    Text _logoPath;

    RewardMilestonesPtr _rewardMilestones;
    int32_t _amountPrior = 0, _amountTotal = 0, _begin = 0;
};

// That dialog for an event with tiers: each tier that has moved is shown in turn.
class ModalPostGamePremiumMilestoneStepV2 : public ModalPostGameMilestoneFill {
    REGISTERED_CLASS
public:
    class StateBronzeTier : public MonoState {};
    class StateSilverTier : public MonoState {};
    class StateGoldTier : public MonoState {};

    static void Make(Step<ModalPostGamePremiumMilestoneStepV2> initialization, const Text& prefabKey);
    void make() override;

private:
    struct Tier {
        RewardMilestonesPtr track;
        int32_t before, now, begin;
    };
    void readTiers();
    int32_t gained() const;
    void playThroughTiers();

    Ref<MonoStateMachine> _tierStateMachine;
    double _tierInterval = 1;

    std::vector<Tier> _tiers;
    size_t _currentDisplayedTier = 0;
    bool _startAnimation = false;  // has been played
};

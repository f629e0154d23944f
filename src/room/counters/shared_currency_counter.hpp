#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/scene/component.hpp"
#include "fx/tween/named_eases.hpp"

class AnimationSequenceSkeleton;
class CardItem;
class CanvasGroup;
class Image;
class PolishingTextTween;
class SkeletonAnimationController;

// What the player has collected in this round: a story's ink in its well, or an event's items. It counts and greets
// what flies in, and its picture fills up tier by tier. A second one, in the middle of the room, climbs through the
// tiers once more when the round is over. It pays nothing.
class SharedCurrencyCounter : public Component {
    REGISTERED_CLASS
public:
    static SharedCurrencyCounter* Make();

    int32_t count() const { return _count; }
    void incrementProgression(int32_t increment);               // also a step towards the next tier
    void incrementProgressionAddiondlDaubs(int32_t increment);  // the same, unseen and unheard
    int32_t worthOf(const CardItem& item) const;  // how much of what it counts; in a story everything is ink
    void incrementText(int32_t increment);        // the amount alone
    void resetAmount();

    // Something has arrived.
    void collectionPulse(float multiplier);
    Sequence pulseAndFlashItems(double duration);
    void playLinearBackgroundFlash(double duration);
    void playOnHitSkeleton();
    void circlePop();

    // Tiers: the setting "bingo_room_collection_fill_tiers" says what each takes.
    int32_t getTiersReached(int32_t amount) const;
    static Text getTierAnimation(int32_t tiers);
    float getTierScale(int32_t index) const;
    double getEffectSkeletonDuration(int32_t bingosCollected) const;
    Sequence animateToFinalTier(int32_t bingosCollected, Action onStateChange = {}, Action onFinal = {});
    void animateOut();

    CanvasGroup* rootCanvas() const { return _rootCanvas.get(); }
    Image* collectionItem() const { return _collectionItem.get(); }
    PolishingTextTween* textTweenCounter() const { return _textCounter.get(); }

protected:
    void onCreated() override;
    void onStarted() override;

private:
    Value itemPicture() const;
    void setTierAnimation();
    Sequence climbTo(int32_t index, const Action& onStateChange, const Action& onFinal);

    // Authored.
    SoundClipPtr _itemPop1Clip, _itemPop2Clip, _itemPop3Clip, _itemPop4Clip, _itemPop5Clip, _itemTween, _collectSound;
    bool _setUpOnStart = true, _setCollectionIcon = true;
    Ref<CanvasGroup> _rootCanvas, _burstSpinCanvas;
    Ref<Image> _collectionItem, _itemBackground, _textBackground;
    std::vector<Ref<Image>> _collectionItemList;
    Ref<PolishingTextTween> _textCounter;
    int32_t _currencyId = 0;  // when the room names none
    Ref<SkeletonAnimationController> _popCircle;
    Ref<AnimationSequenceSkeleton> _tierCollectionSkeletonController, _itemSkeleton, _onHitSkeletonEffect;
    Ref<Object> _itemSkeletonParent;
    float _itemSkeletonScaleSize = 1.05f;
    double _itemSkeletonPopUpDuration = 0.5, _itemSkeletonPopDownDuration = 0.5;
    std::vector<float> _itemPostGameScale;
    Ease _popCurve = Ease::Linear;
    float _shakeStrength = 1;
    int32_t _shakeVibration = 1, _tierShake = 4;
    double _shakeDuration = 1, _effectIntervalDuration = 0.33, _endingInteral = 1;

    int32_t _lastTierReached = 0, _collectedAmount = 0, _count = 0;
    std::vector<int32_t> _itemProgressTiers;
    Tween _counterTween;
    Sequence _pop, _pulse;
};

#pragma once

#include "base/geometry/colour.hpp"
#include "common/audio/clip_field.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/scene/object.hpp"

class CanvasGroup;
class ChickletPostGameCapsule;
class Image;
class Particles;
class PolishingTextTween;
class SharedInventoryToast1;
class SkeletonAnimationController;

// What the capsules' dialog tells its intro.
struct PostGameCapsuleIntro {
    Object* getCapsuleTransform(int32_t rarity) const;

    std::vector<int32_t> capsuleRarities;  // one for each supply
    int32_t boostLevel = 1;
    int32_t bingos = 0;
    int32_t lamps = 0;  // of the streak, as the round began; 0 when it did not count
    Ref<Object> commonCapsule, rareCapsule, epicCapsule;
};

// How the capsules come about: a card counts the round's bingos and bursts into stars, one for each supply, which fly
// to where their capsules appear. With the streak's third lamp a charger strikes them; with the fourth, the bingos'
// tokens fly to the purse meanwhile.
class SharedPostGameCapsuleIntro : public Component {
    REGISTERED_CLASS
public:
    static constexpr std::string_view FireCardPayoutKey = "payout_fire_cards";

    void init(PostGameCapsuleIntro data, const Value& req);
    Sequence animateIntro();  // ends as the first stars land

    void PlayParticlesSparkle(float duration);
    void StopParticlesSparkle(float duration);

    Sequence tweenSuperChargeOn();
    Sequence tweenSuperChargerApply();
    Sequence applyAllCapsuleCharges();

private:
    Sequence sendStars();
    void animateFireCards();

    // Authored: the count.
    Ref<Object> _bingoStartIcon, _numberHolder, _starCenter;
    Ref<CanvasGroup> _backGlowGroup, _numberOfBingosGroup, _sparkleBurst;
    Ref<PolishingTextTween> _numberOfBingos;
    Ref<Particles> _sparkleBurstTier;
    std::vector<Colour> _sparkleBurstColors;  // by light
    Ref<SkeletonAnimationController> _popFx;
    std::vector<Ref<Object>> _starLevels;  // by rarity
    SoundClipPtr _bingoCountIntroSFX, _starBurstSFX, _starTweenSFX;
    double _pace = 1;
    // Authored: the fourth lamp.
    Ref<Object> _fireCardsParentTransform;
    Ref<PolishingTextTween> _fireCardsPointScore;
    Ref<SharedInventoryToast1> _toast;
    Ref<Image> _tweenItem;
    double _fireCardScaleUpDuration = 0.5, _fireCardTweenIntervals = 0.5, _tweenCurrencyDuration = 0.5;
    // Authored: the third.
    Ref<Object> _superCharger, _superChargerTarget;
    double _superChargerTweenOnDuration = 0.9, _superChargerApplyDuration = 0.9;
    Ref<SkeletonAnimationController> _shockAnimationPop;
    std::vector<Ref<ChickletPostGameCapsule>> _postGameCapsules;
    SoundClipPtr onImpactChargeSoundEffect;

    PostGameCapsuleIntro _capsuleData;
    Value _req;
};

#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/states/mono_state_machine.hpp"

class ActiveCards;
class CanvasGroup;
class Image;
class Puppet;

// The little show before a round that the player begins with lit lamps: a banner and trumpets, then one reward after
// the other pops and lands on his cards. It is the show that hands them out.
class SharedStreakBlastRewardsIntro : public MonoStateMachine {
    REGISTERED_CLASS
public:
    Sequence rewardSequence();  // empty while no lamp burns

private:
    void onStarted() override;
    void gatherRewards();
    void hideRewards();
    Sequence banner(size_t lamps);
    void playTrumpets();
    void unveil(size_t lamps);
    void popIcon(int32_t step, const SoundClipPtr& sound);

    Sequence tripleDaub();
    Sequence witchHat();
    Sequence superCharger();
    Sequence fireCards();

    // Authored; the lists have an entry for each lamp.
    Ref<CanvasGroup> _dimBlocker;
    float _dimBlockerDuration = 0.2f;
    Ref<Puppet> _burstParticle, _trumpetLeft, _trumpetRight, _banner;
    std::vector<Ref<Object>> _rewardParents;
    std::vector<Ref<Image>> _rewardImages;
    std::vector<Ref<Puppet>> _popCircles;
    std::vector<Ref<Object>> _boneParents;
    Ref<Object> _rewardParentBase;
    float _superChargerInterval = 0.5f, _fireCardInterval = 1, _witchHatInterval = 1, _tripleDaubInterval = 1;
    float _animationFadeScreenPoint = 1.55f, _animationTrumpetPoint = 0.75f, _animationUnveilPoint = 1.3f;
    float _rewardPopDuration = 2.7f, _rewardFadeWhiteDuration = 0.7f;
    SoundClipPtr _introSoundEffect, _tripleDaubSoundEffect, _witchHatSoundEffect, _capsuleSuperChargerSoundEffect,
        _fireCardSoundEffect;

    Ref<ActiveCards> _activeCards;
};

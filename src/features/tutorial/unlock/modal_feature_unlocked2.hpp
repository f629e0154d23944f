#pragma once

#include "common/audio/clip_field.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "fx/tween/named_eases.hpp"

class AnimationSequenceSkeleton;
class Image;
class MLDisplay;
class Particles;
class SharedInventoryToast1;
class SkeletonAnimationController;

// Celebrates a feature that has newly opened: its picture bursts out of its chains, and what the tutorial pays flies to
// the counters. A tutorial opens it by name, with its own id in "tutorials", waits for `_complete` and calls `finish`;
// without a tutorial it finishes by itself. Nothing is paid here: the server does that when the tutorial is seen. Only
// the last of several that have opened together offers to lead there.
class ModalFeatureUnlocked2 : public MonoModal {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalFeatureUnlocked2> initialization, const Text& key);
    // The dialog that the tutorial's row names as "unlock_modal" or "reward_modal", if any. The first stays as its
    // template stands until somebody sets `tutorialId` and calls `setUp`.
    static void tutorialFeatureUnlockModal(int32_t tutorialId);
    static void tutorialFeatureRewardModal(int32_t tutorialId);

    void setTutorialId(int32_t id) { _tutorialId = id; }
    void setUp();
    void setUpRewards(int32_t tutorialId);
    void startAnimation();
    void setButton();

    void tapClaim();
    void tapLater();  // the same, but the player stays here
    void tapNext();   // there is more to celebrate
    void tapContinue();
    void tapExitToLobby();
    void hurry();  // what is still moving
    void finish();
    bool complete() const { return _complete; }

    void processInput() override;

private:
    void onCreated() override;
    Sequence breakChains();
    Tween vanish(const Ref<Object>& part, double seconds);
    Sequence finishAnimation();
    Sequence rewardAnimation();
    void flyReward();
    void stopButtons();
    void setComplete();

    // Authored.
    Ref<Object> _dimmer;
    Ref<MLDisplay> _mlDisplay;    // what flies
    Ref<MLDisplay> _mlAnnounced;  // the same, to be read before
    Ref<Object> _button, _buttonParent;
    Ref<Object> _lead, _next;  // buttons: there or later, or on to what else has opened
    Ref<Object> _mascot;
    Ref<Object> _unlockTextParent;
    SoundClipPtr _popInSfx, _chainBreakSfx;
    std::vector<Ref<SkeletonAnimationController>> _chains;
    Ref<AnimationSequenceSkeleton> _popCircle, _popCircleReward;
    Ref<Object> _imageParent, _rays, _sparkles;
    AnimationEase _scaleUpCurve = AnimationEase::EaseInOutElastic1, _scaleBounceCurve = AnimationEase::EaseOut;
    Ref<Particles> _confettiSystem;
    Ref<Object> _contentParent;
    Ref<CanvasGroup> _mlDisplayCanvas;
    Ref<SharedInventoryToast1> _toast;
    bool _exitToLobby = false;  // where the feature is
    SoundClipPtr _tweenSound;
    float _endScale = 1, _atoBDuration = 0.6f, _inventoryUpdateInterval = 0.2f;

    TabulonMLPtr _payout;
    bool _complete = false;  // the player is done with it
    int32_t _tutorialId = 0;
    Sequence _motion;
    bool _claimed = false, _left = false;
};

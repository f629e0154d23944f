#pragma once

#include "base/geometry/colour.hpp"
#include "common/audio/clip_field.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/lists/mono_chicklet.hpp"

class CanvasGroup;
class Image;
class Label;
class Particles;
class SkeletonAnimationController;

// One of the three capsules after a round: it holds the supplies of one tier. Its colour is that of the round's light;
// its glow and its temper tell the tier. It only opens; what was inside is shown by its dialog.
class ChickletPostGameCapsule : public MonoChicklet {
    REGISTERED_CLASS
public:
    using Supplies = std::vector<TabulonMLPtr>;
    enum class Tier { Low, Medium, High };
    static Tier tierOf(int32_t rarity);

    // `animationCallback`: it was tapped, and has opened. Without supplies it stays away.
    void initChicklet(Supplies supplies, int32_t boostLevel, Tier tier, SoundClipPtr openSound, Action tapCallback,
                      Action animationCallback);

    const Supplies& supplies() const { return _supplies; }
    bool available() const { return !opened && !_supplies.empty(); }
    bool opened = false;
    Object* capsuleVisualTransform() const { return _capsule.get(); }

    Sequence animateIn();
    Sequence applySuperCharger();
    void tapCapsule();
    void animateOpenSequence();  // one was tapped: that one comes to the middle and opens, the others step back
    Sequence animateOpen();      // where it stands
    void FadeIn();
    void toggleButtonInteractable(bool interactable);

    void disableShine();
    void setSparksColor(Colour colour);
    void playTierSparks();
    void playBurstEffect();

    // Of the light: each shows a pop of its own.
    class StateClassic : public MonoState {};
    class StateSuper : public MonoState {};
    class StateMega : public MonoState {};
    class StateEpic : public MonoState {};
    class StateLegendary : public MonoState {};
    // Of the glow.
    class StateLow : public MonoState {};
    class StateMedium : public MonoState {};
    class StateHigh : public MonoState {};

private:
    void determineState(int32_t boostLevel);
    Sequence burstOpen();
    Tween flash(double seconds);
    void createLoopingGlowSequence();
    void createLoopingShockSequence();
    void comeToRest();

    // Authored.
    Ref<CanvasGroup> _canvasGroup, _canvasAmountText;
    Ref<Label> _amount;
    Ref<Object> _capsule, _lid, _sparkGlow;
    std::vector<Ref<Image>> _shell;
    std::vector<Colour> _sparkleBurstColors;  // by light
    Ref<MonoStateMachine> _glowStates;
    Ref<Particles> _tierSparks, _shock, _midShine, _highShine;
    float _tweenScaleUpSize = 1.15f, _applySuperChargePop = 1.2f, _sparkGlowSize = 1.1f;
    double _applySuperChargePopDuration = 0.27, _applySuperChargeFlashDuration = 0.27;
    double _shockLoopInterval = 0.5, _sparkGlowDuration = 0.6;

    Ref<SkeletonAnimationController> _popFxSelected;
    Supplies _supplies;
    Tier _tier = Tier::Low;
    SoundClipPtr _openSound;
    Action _tapCallback, _animationCallBack;
    Sequence _idle, _shockGlowLoop, _shockSparkLoop;
    bool _currentCapsule = false;
};

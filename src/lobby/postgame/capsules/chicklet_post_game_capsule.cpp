#include "lobby/postgame/capsules/chicklet_post_game_capsule.hpp"

#include "common/audio/sound_player.hpp"
#include "common/localization/string_localized.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/particles/particles.hpp"
#include "engine/text/label.hpp"
#include "fx/skeleton/skeleton_animation_controller.hpp"

using Capsule = ChickletPostGameCapsule;

const ClassInfo Capsule::info("ChickletPostGameCapsule", &MonoChicklet::info, makes<Capsule>(),
                              {field("_canvasGroup", &Capsule::_canvasGroup),
                               field("_canvasAmountText", &Capsule::_canvasAmountText),
                               field("_amount", &Capsule::_amount),
                               field("_capsule", &Capsule::_capsule),
                               field("_lid", &Capsule::_lid),
                               field("_sparkGlow", &Capsule::_sparkGlow),
                               field("_shell", &Capsule::_shell),
                               field("_sparkleBurstColors", &Capsule::_sparkleBurstColors),
                               field("_glowStates", &Capsule::_glowStates),
                               field("_tierSparks", &Capsule::_tierSparks),
                               field("_shock", &Capsule::_shock),
                               field("_midShine", &Capsule::_midShine),
                               field("_highShine", &Capsule::_highShine),
                               field("_tweenScaleUpSize", &Capsule::_tweenScaleUpSize),
                               field("_applySuperChargePop", &Capsule::_applySuperChargePop),
                               field("_sparkGlowSize", &Capsule::_sparkGlowSize),
                               field("_applySuperChargePopDuration", &Capsule::_applySuperChargePopDuration),
                               field("_applySuperChargeFlashDuration", &Capsule::_applySuperChargeFlashDuration),
                               field("_shockLoopInterval", &Capsule::_shockLoopInterval),
                               field("_sparkGlowDuration", &Capsule::_sparkGlowDuration)},
                              {method("tapCapsule", &Capsule::tapCapsule)});

namespace {
// The rarer what is inside, the more restless it is, and the longer it keeps the player waiting.
struct Temper {
    float rocking;  // degrees
    double swing, rattle;
};
constexpr Temper tempers[] = {{1.5f, 1.4, 0.3}, {2.5f, 1, 0.4}, {4, 0.7, 0.7}};
}  // namespace

Capsule::Tier Capsule::tierOf(int32_t rarity) {
    return rarity <= 2 ? Tier::Low : rarity <= 4 ? Tier::Medium : Tier::High;
}

void Capsule::initChicklet(Supplies supplies, int32_t boostLevel, Tier tier, SoundClipPtr openSound, Action tapCallback,
                           Action animationCallback) {
    _supplies = std::move(supplies);
    _tier = tier;
    _openSound = std::move(openSound);
    _tapCallback = std::move(tapCallback);
    _animationCallBack = std::move(animationCallback);
    object().setActive(available());
    if (!available()) return;
    determineState(boostLevel);
    _amount->setText(StringLocalized("postgame_times", {static_cast<int64_t>(_supplies.size())}).value());
    _canvasGroup->setAlpha(0);
    toggleButtonInteractable(false);
}

void Capsule::determineState(int32_t boostLevel) {
    const StateClass lights[] = {StateClass::of<StateClassic>(), StateClass::of<StateSuper>(),
                                 StateClass::of<StateMega>(), StateClass::of<StateEpic>(),
                                 StateClass::of<StateLegendary>()};
    auto light = static_cast<size_t>(std::clamp<int32_t>(boostLevel, 1, std::ssize(lights)) - 1);
    toState(lights[light]);
    _popFxSelected = activeStateObject()->getBelow<SkeletonAnimationController>();
    for (const Ref<Image>& half : _shell) half->setColour(_sparkleBurstColors.at(light));
    setSparksColor(_sparkleBurstColors.at(light));

    const StateClass glows[] = {StateClass::of<StateLow>(), StateClass::of<StateMedium>(), StateClass::of<StateHigh>()};
    _glowStates->toState(glows[static_cast<int>(_tier)]);
    const Temper& temper = tempers[static_cast<int>(_tier)];
    _capsule->setRotation(-temper.rocking);
    _idle = Sequence(this)
                .append(tween::turnTo(_capsule, temper.rocking, temper.swing).ease(Ease::InOutSine))
                .loops(-1, Loop::Yoyo);
}

void Capsule::setSparksColor(Colour colour) {
    _tierSparks->setColour(colour);
}

void Capsule::playTierSparks() {
    _tierSparks->restart();
}

void Capsule::playBurstEffect() {
    _popFxSelected->playCustom("large", false);
}

void Capsule::disableShine() {
    _midShine->stop();
    _highShine->stop();
}

Tween Capsule::flash(double seconds) {
    return tween::between(this, 1.f, 0, seconds,
                          [this](float white) { _capsule->get<CanvasGroup>()->setOverlay({1, 1, 1, white}); });
}

Sequence Capsule::animateIn() {
    Sequence sequence(this);
    if (!available()) return sequence;
    sequence.call([this] {
        playTierSparks();
        _popFxSelected->playCustom("medium", false);
    });
    return sequence.append(flash(0.5))
        .join(tween::fadeTo(*_canvasGroup, 1, 0.25))
        .join(tween::scaleTo(object(), _tweenScaleUpSize, 0.25).loops(2, Loop::Yoyo));
}

void Capsule::FadeIn() {
    if (!available()) return;
    tween::fadeTo(*_canvasGroup, 1, 0.25);
    toggleButtonInteractable(true);
}

void Capsule::toggleButtonInteractable(bool interactable) {
    _canvasGroup->setTakesTaps(interactable);  // a button that is switched off would turn grey
}

// The streak's charge

Sequence Capsule::applySuperCharger() {
    Sequence sequence(this);
    if (!available()) return sequence;
    return sequence.call([this] { playBurstEffect(); })
        .append(flash(_applySuperChargeFlashDuration))
        .join(tween::scaleTo(object(), _applySuperChargePop, _applySuperChargePopDuration / 2).loops(2, Loop::Yoyo))
        .call([this] {
            createLoopingShockSequence();
            createLoopingGlowSequence();
        });
}

void Capsule::createLoopingShockSequence() {
    _shockSparkLoop.kill();
    _shockSparkLoop = Sequence(this).call([this] { _shock->play(); }).wait(_shockLoopInterval).loops(-1);
}

void Capsule::createLoopingGlowSequence() {
    _shockGlowLoop.kill();
    _sparkGlow->setActive(true);
    _shockGlowLoop = Sequence(this)
                         .append(tween::scaleTo(_sparkGlow, _sparkGlowSize, _sparkGlowDuration / 2).ease(Ease::Linear))
                         .loops(-1, Loop::Yoyo);
}

// Opening

void Capsule::tapCapsule() {
    if (!available()) return;
    opened = _currentCapsule = true;
    _tapCallback();
}

void Capsule::animateOpenSequence() {
    toggleButtonInteractable(false);
    if (!std::exchange(_currentCapsule, false)) {
        if (available()) tween::fadeTo(*_canvasGroup, 0, 0.25);
        return;
    }
    SoundPlayer::PlaySoundClip(_openSound);
    Sequence(this).append(tween::moveXTo(object(), 0, 0.3)).insert(0.1, burstOpen()).call([this] {
        object().setActive(false);
        _animationCallBack();
    });
}

Sequence Capsule::animateOpen() {
    if (!available()) return Sequence(this);
    toggleButtonInteractable(false);
    return burstOpen();
}

void Capsule::comeToRest() {
    for (Sequence* loop : {&_idle, &_shockGlowLoop, &_shockSparkLoop}) loop->kill();
    _sparkGlow->setActive(false);
    tween::fadeTo(*_canvasAmountText, 0, 0.25);
}

Sequence Capsule::burstOpen() {
    comeToRest();
    double rattle = tempers[static_cast<int>(_tier)].rattle;
    return Sequence(this)
        .append(tween::shakeRotation(_capsule, rattle, {.strength = {9, 0}, .vibrato = 18, .fade = false}))
        .join(tween::scaleTo(object(), 1.1f, rattle))
        .call([this] {
            disableShine();
            playTierSparks();
            playBurstEffect();
        })
        .append(tween::turnTo(_lid, 105, 0.3).ease(Ease::OutBack))
        .join(flash(0.12))
        .append(tween::fadeTo(*_canvasGroup, 0, 0.2));
}

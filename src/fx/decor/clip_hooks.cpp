/*
 * Small components around animators and skeletons. Some are called by name from outside, through
 * the methods registered here, and pass the call on to a callback or set a flag; others do their
 * work once on creation, such as shifting a loop, hiding an icon or entering a first state. The
 * host's component plays a clip on its skeleton and returns to idling when that ends.
 */
#include "fx/decor/clip_hooks.hpp"

#include "engine/motion/whim.hpp"
#include "fx/skeleton/skeleton_character_animation.hpp"

const ClassInfo AnimationOffset::info("AnimationOffset", &Component::info, makes<AnimationOffset>(),
                                      {field("_offset", &AnimationOffset::_offset)});
const ClassInfo AnimatedPowerupIcon::info("AnimatedPowerupIcon", &Component::info, makes<AnimatedPowerupIcon>());
const ClassInfo AnimatedPresentController::info("AnimatedPresentController", &Component::info,
                                                makes<AnimatedPresentController>(), {},
                                                {method("openEventAction",
                                                        &AnimatedPresentController::openEventAction)});
const ClassInfo PresentPositionListeners::info("PresentPositionListeners", &Component::info,
                                               makes<PresentPositionListeners>(), {},
                                               {method("introComplete", &PresentPositionListeners::introComplete)});
const ClassInfo AnimatedTurkeyController::info("AnimatedTurkeyController", &Component::info,
                                               makes<AnimatedTurkeyController>(),
                                               {field("_anim", &AnimatedTurkeyController::_anim)},
                                               {method("resetDecision", &AnimatedTurkeyController::resetDecision),
                                                method("decideNext", &AnimatedTurkeyController::decideNext)});
const ClassInfo TurkeyItemAnimator::info("TurkeyItemAnimator", &MonoAnimStateMachine::info,
                                         makes<TurkeyItemAnimator>());
const ClassInfo PellamAnimator::info("PellamAnimator", &Component::info, makes<PellamAnimator>(),
                                     {field("_pellamsSkeleton", &PellamAnimator::_pellamsSkeleton),
                                      field("_playGreetOnAwake", &PellamAnimator::_playGreetOnAwake),
                                      field("_playExcitedOnAwake", &PellamAnimator::_playExcitedOnAwake)},
                                     {method("playGreet", &PellamAnimator::playGreet),
                                      method("playExcited", &PellamAnimator::playExcited),
                                      method("playIdle", &PellamAnimator::playIdle)});

void AnimationOffset::onCreated() {
    auto* animator = object().get<Animator>();
    if (!animator) return;
    // The offset has to be set before the state is entered again, as the restart is what makes the
    // loop begin from it. An animator with no state yet has nothing to restart and just keeps the
    // number.
    animator->setNumber("CycleOffset", _offset);
    if (!animator->state().empty()) animator->toState(Text(animator->state()));  // begins anew, in its own place
}

void AnimatedPowerupIcon::onCreated() {
    object().setActive(false);
}

void AnimatedPresentController::openEventAction() {
    // The callback is copied before the call, so it may replace or clear openAction, or even
    // destroy this component, while it is running. With no callback set, nothing happens.
    if (Action action = openAction) action();
}
void PresentPositionListeners::introComplete() {
    // Copied first for the same reason as in openEventAction.
    if (Action action = onIntroOver) action();
}

// The turkey

void AnimatedTurkeyController::resetDecision() {
    // decideNext raises one flag and lowers none, so these have to be cleared between two draws;
    // otherwise the flag of an earlier draw would still stand beside the new one.
    for (const char* way : {"ToIdle1", "ToIdle2", "ToIdle3"})
        if (_anim) _anim->setFlag(way, false);
}
void AnimatedTurkeyController::decideNext() {
    // The upper bound is left out, so 1, 2 or 3 is drawn, and 2 raises "ToIdle2". The names have
    // to match the list in resetDecision; a fourth way needs a change in both places.
    if (_anim) _anim->setFlag(Text("ToIdle" + std::to_string(whim().integer(1, 4))), true);
}

class TurkeyItemAnimator::StateIdle : public StateOf<TurkeyItemAnimator> {};

void TurkeyItemAnimator::onCreated() {
    MonoAnimStateMachine::onCreated();
    toState<StateIdle>();
}

// The host

void PellamAnimator::onCreated() {
    if (!_pellamsSkeleton) return;
    // Kept as a lambda because it runs either now or when the skeleton reports that it is ready.
    // With both flags set, the greeting is asked for last.
    auto greet = [this] {
        if (_playExcitedOnAwake) playExcited();
        if (_playGreetOnAwake) playGreet();
    };
    if (_pellamsSkeleton->ready())
        greet();
    else
        _pellamsSkeleton->animationReady.add(this, greet);
}

void PellamAnimator::playGreet() {
    // When the clip ends, the callback leads back to playIdle. The skeleton is a separate
    // component and may outlive this one, so whileAlive keeps the callback from reaching a host
    // that is gone.
    if (_pellamsSkeleton) _pellamsSkeleton->playCustom("greet", false, whileAlive(this, [this] { playIdle(); }));
}
void PellamAnimator::playExcited() {
    if (_pellamsSkeleton) _pellamsSkeleton->playExcited(false, whileAlive(this, [this] { playIdle(); }));
}
void PellamAnimator::playIdle() {
    if (_pellamsSkeleton) _pellamsSkeleton->playIdle(true);
}

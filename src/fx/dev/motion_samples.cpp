/*
 * Gives each effect a method that can be called by its registered name and passes it fixed
 * numbers. The methods stand alone, except that present() leads to stars(). What _stage, _goal and
 * _sample must carry differs from method to method, so a panel has to supply what its own buttons
 * need.
 */
#include "fx/dev/motion_samples.hpp"

#include "framework/lists/mono_tray2.hpp"
#include "fx/bars/polishing_uv_rect.hpp"
#include "fx/confetti/shared_confetti.hpp"
#include "fx/decor/clip_hooks.hpp"
#include "fx/decor/pops.hpp"
#include "fx/sequence/polishing_pop_object.hpp"
#include "fx/sequence/polishing_sequence.hpp"
#include "fx/sequence/polishing_transition.hpp"
#include "fx/skeleton/shared_skeleton_sequence.hpp"

using Samples = MotionSamples;

const ClassInfo MotionSamples::info(
    "MotionSamples", &Component::info, makes<Samples>(),
    {field("_stage", &Samples::_stage), field("_goal", &Samples::_goal), field("_sample", &Samples::_sample)},
    {method("pop", &Samples::pop), method("playTag", &Samples::playTag), method("fillTray", &Samples::fillTray),
     method("confetti", &Samples::confetti), method("colouredConfetti", &Samples::colouredConfetti),
     method("sprinkle", &Samples::sprinkle), method("scenes", &Samples::scenes), method("stars", &Samples::stars),
     method("popcorn", &Samples::popcorn), method("collect", &Samples::collect),
     method("loseChance", &Samples::loseChance), method("firework", &Samples::firework), method("pull", &Samples::pull),
     method("present", &Samples::present)});

namespace {
const std::vector<Text> pieces{"particles/paper", "particles/curl", "bingo/petal", "particles/star"};
}

void MotionSamples::pop(int times) {
    PolishingPopObject::Make()
        ->setTargetObj(_stage.get())
        ->setAmount(times)
        ->setDuration(0.12)
        ->setDelayBetweenSteps(0.1)
        ->play();
}

void MotionSamples::playTag(const Text& tag) {
    PolishingSequence::PlayTag(tag);
}

void MotionSamples::fillTray() {
    auto* tray = _stage ? _stage->getBelow<MonoTray2>() : nullptr;
    if (!tray) return;
    // Emptied first, so that a repeated call ends with at most six items instead of adding to the
    // old ones.
    tray->clear();
    // The tray may lie below _stage, but the transition is looked for on _stage itself; without
    // one the items are still added.
    for (int i = 0; i < 6; ++i)
        if (Object* item = tray->addDefaultChicklet())
            if (auto* transition = _stage->get<PolishingTransition>()) transition->onChickledAdded(item);
}

void MotionSamples::confetti() {
    SharedConfetti::Make(_stage.get(), pieces, 0.35f, 2.6f, 8, 12, 1, 1);
}
void MotionSamples::colouredConfetti() {
    std::vector<Colour> colours;
    for (uint32_t colour : {0xffb52e, 0x2fd4c4, 0xf0556e, 0xa066e6, 0x62bc3f, 0x3d94f0})
        colours.push_back(Colour::hex(colour));
    SharedConfettiv2::Make(_stage.get(), pieces, colours, 0.35f, 2.6f, 8, 12, 1, 1);
}
void MotionSamples::sprinkle() {
    auto* confetti = SharedConfettiv2::Make(_stage.get(), pieces, 0.3f, 2.4f, 8, 6, 1, 0.8f, 0.05f, 500);
    // Started by an explicit call, whereas the two methods above drop what Make returns.
    if (confetti) confetti->startConfetti();
}

void MotionSamples::scenes() {
    SharedSkeletonSequence::Make();
}
void MotionSamples::stars() {
    for (int i = 0; i < 11; ++i) SharedStarParticle::Make(_stage.get());
}
void MotionSamples::popcorn() {
    auto corn = _sample.get();
    for (int i = 0; corn && i < 8; ++i) {
        // _sample must have a PopcornAnimation here, as the result of get is dereferenced at once.
        auto& one = *corn->copy(&object()).get<PopcornAnimation>();
        // Each copy destroys its own object when the callback runs, so that repeated calls do not
        // pile up used popcorn. It is set before run(), to be in place whenever the animation
        // calls it.
        one.callback = [object = Ref<Object>(&one.object())] {
            if (object) object->destroy();
        };
        one.run();
    }
}
void MotionSamples::collect() {
    if (_stage) SharedQuickCollect::Make(_stage->worldPosition(), 0.6f, 1, "icons/token", _goal.get());
}
void MotionSamples::loseChance() {
    SharedChanceStar* star = SharedChanceStar::Make();
    if (!star) return;
    // Make is given no parent, so the star is moved to _stage before it goes off.
    star->object().setParent(_stage.get());
    star->off();
}
void MotionSamples::pull() {
    auto* ribbon = _stage ? _stage->get<PolishingUvRect>() : nullptr;
    if (!ribbon) return;
    // Back to 0 with no duration first, so that a second pull has a way to go again instead of
    // starting at 1, where the last one ended.
    ribbon->playX(0, 0);
    ribbon->playX(1, 1.5);
}
void MotionSamples::firework() {
    // Nothing is called on the copy, so the template itself has to set the rocket off.
    if (auto rocket = _sample.get()) rocket->copy(_stage.get());
}

// Drops in, and opens when it lies still.
void MotionSamples::present() {
    auto* animator = _goal ? _goal->get<Animator>() : nullptr;
    if (!animator) return;
    // Both callbacks are in place before the first state is entered: onIntroOver leads on to
    // "gift-opens", and openAction throws the stars. _goal must have both of these components;
    // only the Animator is optional. They are assigned, not added, so a second call does not
    // double the stars.
    _goal->get<PresentPositionListeners>()->onIntroOver = [animator] { animator->toState("gift-opens"); };
    _goal->get<AnimatedPresentController>()->openAction = [this] { stars(); };
    animator->toState("gift-arrives");
}

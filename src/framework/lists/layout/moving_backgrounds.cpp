/*
 * Moves background objects with tweens. ScrollingAnimator builds one sequence of staggered slides
 * when it starts and repeats it. SharedScrollingBackground is created through Make, which also
 * puts it on the UI layer, and is then sent to a height by setValue; the tween is kept so that
 * pause and play act on the latest move.
 */
#include "framework/lists/layout/moving_backgrounds.hpp"

#include "common/templates/templates.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/whim.hpp"
#include "framework/canvas/transform_extensions.hpp"

const ClassInfo ScrollingAnimator::info("ScrollingAnimator", &Component::info, makes<ScrollingAnimator>(),
                                        {field("_targetPosition", &ScrollingAnimator::_targetPosition),
                                         field("_tweenTargets", &ScrollingAnimator::_tweenTargets),
                                         field("_tweenDelay", &ScrollingAnimator::_tweenDelay),
                                         field("_startDelay", &ScrollingAnimator::_startDelay),
                                         field("_delayVarience", &ScrollingAnimator::_delayVarience),
                                         field("_scrollSpeed", &ScrollingAnimator::_scrollSpeed)});
const ClassInfo SharedScrollingBackground::info("SharedScrollingBackground", &MonoStateMachine::info,
                                                makes<SharedScrollingBackground>());

void ScrollingAnimator::onStarted() {
    startScroll().loops(-1);
}

Sequence ScrollingAnimator::startScroll() {
    Sequence sequence(this);
    // `at` is the start time of the next slide. With a start delay of 1, a tween delay of 2 and no
    // variance, slides begin at 1, 3 and 5 seconds, and they overlap if one lasts longer than 2.
    double at = getRandomizedDelay(_startDelay);
    for (auto& target : _tweenTargets) {
        if (!target) continue;
        // The new parent comes before the tween, because local x 0 is measured from it. KeepWorld
        // leaves the object where it was until its slide begins.
        if (_targetPosition) target->setParent(_targetPosition.get(), Placement::KeepWorld);
        sequence.insert(at, tween::moveLocalXTo(*target, 0, _scrollSpeed));
        at += getRandomizedDelay(_tweenDelay);
    }
    return sequence;
}

float ScrollingAnimator::getRandomizedDelay(float delay) const {
    // A delay of 0.5 with a variance of 1 draws from -0.5 to 1.5; negative draws become 0, so a
    // later target never starts before an earlier one.
    return std::max(0.f, static_cast<float>(whim().number(delay - _delayVarience, delay + _delayVarience)));
}

SharedScrollingBackground* SharedScrollingBackground::Make() {
    Object* made = Helpers::CreateSceneObject("shared/sharedScrollingBackground");
    auto* background = made ? made->get<SharedScrollingBackground>() : nullptr;
    return background ? &background->make() : nullptr;
}

SharedScrollingBackground& SharedScrollingBackground::make() {
    TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::UI);
    return *this;
}

void SharedScrollingBackground::setValue(float progress, double seconds, float min, float max) {
    // Without this the former tween would go on pulling at the same height.
    _motion.kill();
    // Progress 0.25 between 100 and 300 leads to 150. Progress is not clamped, so values outside 0
    // to 1 go beyond the two ends.
    _motion = tween::moveYTo(object(), min + (max - min) * progress, seconds);
}

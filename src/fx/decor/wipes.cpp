/*
 * Drives two endless effects from the frame time: round fills that swing between empty and full,
 * and an emitter that throws out shrinking copies of an object. Each counts its own t up to 1,
 * acts and starts again from 0.
 */
#include "fx/decor/wipes.hpp"

#include <algorithm>

#include "base/time/clock.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/whim.hpp"

using Wipe = AnimatedWipeAnimation;

const ClassInfo RadialWipeAnimation::info("RadialWipeAnimation", &Component::info, makes<RadialWipeAnimation>(),
                                          {field("wipeSpeed", &RadialWipeAnimation::wipeSpeed),
                                           field("timers", &RadialWipeAnimation::timers)});
const ClassInfo AnimatedWipeAnimation::info(
    "AnimatedWipeAnimation", &Component::info, makes<Wipe>(),
    {field("emitObject", &Wipe::emitObject), field("emitDirMin", &Wipe::emitDirMin),
     field("emitDirMax", &Wipe::emitDirMax), field("emitLifetime", &Wipe::emitLifetime),
     field("emitForce", &Wipe::emitForce), field("emitPerSecond", &Wipe::emitPerSecond),
     field("emitting", &Wipe::emitting)},
    {method("tapDestroy", &Wipe::tapDestroy)});

void RadialWipeAnimation::onFrame() {
    float amount = min + (max - min) * std::clamp(t, 0.f, 1.f);
    for (auto& timer : timers)
        if (timer) timer->setFillAmount(amount);
    t += static_cast<float>(Clock::current().frameTime()) * wipeSpeed;
    if (t <= 1) return;
    // Turning the direction along with the swapped ends makes the emptying follow the filling
    // round the circle.
    for (auto& timer : timers)
        if (timer) timer->setClockwise(!timer->clockwise());
    t = 0;
    std::swap(min, max);
}

void AnimatedWipeAnimation::tapDestroy() {
    // Only stops new copies; those on their way finish and remove themselves.
    emitting = false;
    emitPerSecond = 0;
}

void AnimatedWipeAnimation::onFrame() {
    if (!emitting) return;
    // At 10 a second and 60 frames a second t grows by about 0.17, so a copy leaves every sixth
    // frame or so.
    t += static_cast<float>(Clock::current().frameTime()) * emitPerSecond;
    if (t < 1) return;
    t = 0;
    if (emitObject) emit();
}

void AnimatedWipeAnimation::emit() {
    auto draw = [](float least, float most) { return static_cast<float>(whim().number(least, most)); };
    Object& copy = emitObject->copy(&object());
    copy.setActive(true);
    copy.setWorldPosition(object().worldPosition());
    Vec2 way{draw(emitDirMin.x, emitDirMax.x), draw(emitDirMin.y, emitDirMax.y)};
    tween::moveWorldTo(copy, object().worldPosition() + way, emitLifetime);
    // Shrinks for as long as it travels, then goes. The reference is tested because the copy may
    // have been destroyed before.
    tween::scaleTo(copy, 0, emitLifetime).onComplete([gone = Ref<Object>(&copy)] {
        if (gone) gone->destroy();
    });
}

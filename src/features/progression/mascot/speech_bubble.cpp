#include "features/progression/mascot/speech_bubble.hpp"

#include "base/life/world.hpp"
#include "base/time/clock.hpp"
#include "engine/motion/move.hpp"
#include "fx/tween/named_eases.hpp"

namespace {
const PerWorld<double> openAt;
}

Tween SpeechBubble::open(Object* bubble, double seconds) {
    return tween::scaleTo(bubble, 1, seconds).ease(AnimationCurveLibrary::GetCurve(AnimationEase::EaseInOutElastic1));
}

Tween SpeechBubble::close(Object* bubble, double seconds) {
    return tween::scaleTo(bubble, 0, seconds).ease(AnimationCurveLibrary::GetCurve(AnimationEase::EaseIn1));
}

Sequence SpeechBubble::show(Object& bubble, double stays, double seconds) {
    bubble.setScale(0);
    bubble.setActive(true);
    awaitSpeaker(seconds);
    return Sequence(&bubble).append(open(&bubble, seconds)).wait(stays).append(close(&bubble, seconds)).call([&bubble] {
        bubble.setActive(false);
    });
}

void SpeechBubble::awaitSpeaker(double seconds) {
    *openAt = Clock::current().gameTime() + seconds;
}

bool SpeechBubble::isOpening() {
    return Clock::current().gameTime() < *openAt;
}

#include "fx/loops/quick_animation.hpp"

#include "base/log/log.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "fx/loops/animation_mediator.hpp"
#include "fx/tween/sequence_extensions.hpp"

namespace {
using Kind = QuickAnimation::AnimType;
const EnumNames<Kind> kindNames("QuickAnimation.AnimType", {{"InfiniteRotate", Kind::InfiniteRotate},
                                                            {"InfiniteRotateReverse", Kind::InfiniteRotateReverse},
                                                            {"FadeInOut", Kind::FadeInOut},
                                                            {"Pulse", Kind::Pulse},
                                                            {"ScaleInOut", Kind::ScaleInOut},
                                                            {"Bob", Kind::Bob},
                                                            {"SmoothBob", Kind::SmoothBob},
                                                            {"Swivel", Kind::Swivel},
                                                            {"Bounce", Kind::Bounce},
                                                            {"SmoothSwivel", Kind::SmoothSwivel},
                                                            {"Float", Kind::Float}});
using TweenKind = QuickTween::AnimType;
const EnumNames<TweenKind> tweenKindNames("QuickTween.AnimType",
                                          {{"InfiniteRotate", TweenKind::InfiniteRotate},
                                           {"InfiniteRotateReverse", TweenKind::InfiniteRotateReverse},
                                           {"FadeInOut", TweenKind::FadeInOut},
                                           {"Pulse", TweenKind::Pulse},
                                           {"ScaleInOut", TweenKind::ScaleInOut},
                                           {"Bob", TweenKind::Bob},
                                           {"Swivel", TweenKind::Swivel}});
}  // namespace

const ClassInfo QuickAnimation::info("QuickAnimation", &Component::info, makes<QuickAnimation>(),
                                     {field("_anim", &QuickAnimation::_anim),
                                      field("_duration", &QuickAnimation::_duration),
                                      field("_delay", &QuickAnimation::_delay),
                                      field("_syncronizationGroup", &QuickAnimation::_syncronizationGroup),
                                      field("_playOnStart", &QuickAnimation::_playOnStart)},
                                     {method("playQuickAnimation", &QuickAnimation::playQuickAnimation),
                                      method("stopSequence", &QuickAnimation::stopSequence),
                                      method("restartSequence", &QuickAnimation::restartSequence)});
const ClassInfo QuickTween::info("QuickTween", &Component::info, makes<QuickTween>(),
                                 {field("quickTweenAnim", &QuickTween::quickTweenAnim),
                                  field("quickTweenDuration", &QuickTween::quickTweenDuration),
                                  field("quickTweenDelay", &QuickTween::quickTweenDelay),
                                  field("quickTweenSyncronizationGroup", &QuickTween::quickTweenSyncronizationGroup)});

namespace {
void fadeInAndOut(Sequence& sequence, Object& object, double duration, double delay) {
    auto* image = object.get<Image>();
    auto* group = object.get<CanvasGroup>();
    sequence.wait(delay);
    if (!image && !group)
        return Log::error("You need to have an Image, or a CanvasGroup on this object to use FadeInOut");
    if (image && group)
        return Log::error(
            "You cannot have both an Image and CanvasGroup on this object if you want to use FadeInOut. Pick one");
    sequence.append(tween::fadeTo(object, 1, duration / 2)).append(tween::fadeTo(object, 0, duration / 2)).loops(-1);
}

void swivel(Sequence& sequence, Object& object, double duration, double delay) {
    for (float degrees : {-12, 0, 12, 0, -12, 0, 12, 0}) sequence.append(tween::turnTo(object, degrees, duration));
    sequence.wait(delay).loops(-1);
}

// Up from the object's place and back. Whoever else moves it meanwhile, such as the row in which it stands, moves that
// place.
Tween rise(Object& object, double seconds, std::function<float(float share)> height) {
    struct Seen {
        Vec2 place, shown;
    };
    auto seen = std::make_shared<Seen>(Seen{object.anchoredPosition(), object.anchoredPosition()});
    auto lift = [&object, seen, height = std::move(height)](float share) {
        Vec2 now = object.anchoredPosition();
        if (now.x != seen->shown.x) seen->place.x = now.x;
        if (now.y != seen->shown.y) seen->place.y = now.y;
        seen->shown = seen->place + Vec2{0, height(share)};
        object.setAnchoredPosition(seen->shown);
    };
    return tween::to(&object, [] { return 0.f; }, std::move(lift), 1.f, seconds);
}

void smoothSwivel(Sequence& sequence, Object& object, double duration) {
    sequence.keepAlive().append(tween::turnTo(object, -12, duration));
    TweenSequenceExtensions::AppendInfiniteLoop(sequence, tween::turnTo(object, 12, 2 * duration).ease(Ease::InOutQuad),
                                                Loop::Yoyo);
}
}  // namespace

Sequence QuickAnimation::make(AnimType kind, Object& object, double duration, double delay) {
    Sequence sequence(&object);
    switch (kind) {
        case AnimType::InfiniteRotate:
            sequence.append(tween::turnTo(object, -3600, 10 * duration, tween::Turn::Full).ease(Ease::Linear));
            return sequence.loops(-1);
        case AnimType::InfiniteRotateReverse:
            sequence.append(tween::turnTo(object, 3600, 10 * duration, tween::Turn::Full).ease(Ease::Linear));
            return sequence.loops(-1);
        case AnimType::FadeInOut:
            fadeInAndOut(sequence, object, duration, delay);
            return sequence;
        case AnimType::Pulse:
            return sequence.append(tween::scaleTo(object, 1.1f, duration).ease(Ease::InOutSine)).loops(-1, Loop::Yoyo);
        case AnimType::ScaleInOut:
            return sequence.wait(delay)
                .append(tween::scaleTo(object, 1, duration / 2))
                .append(tween::scaleTo(object, 0, duration / 2))
                .loops(-1);
        case AnimType::Bob:
            return sequence.append(tween::turnTo(object, -25, duration)).loops(-1, Loop::Yoyo);
        case AnimType::SmoothBob:
            return sequence.append(tween::turnTo(object, -12, duration).ease(Ease::InOutQuad)).loops(-1, Loop::Yoyo);
        case AnimType::Swivel:
            swivel(sequence, object, duration, delay);
            return sequence;
        case AnimType::Bounce:
            return sequence.append(rise(object, duration, [](float share) { return 20 * share; }))
                .wait(delay)
                .loops(-1, Loop::Yoyo);
        case AnimType::SmoothSwivel:
            smoothSwivel(sequence, object, duration);
            return sequence;
        case AnimType::Float:
            return sequence
                .append(rise(object, duration, [](float share) { return 15 * 4 * share * (1 - share); })
                            .ease(Ease::InOutSine))
                .loops(-1, Loop::Yoyo);
    }
    return sequence;
}

void QuickAnimation::onStarted() {
    if (_playOnStart) playQuickAnimation();
}

void QuickAnimation::playQuickAnimation() {
    if (_anim == AnimType::Bounce || _anim == AnimType::Float) _seq.kill();  // two would push each other away
    _seq = make(_anim, object(), _duration, _delay).target(this);
    if (!_syncronizationGroup.empty())
        _connection = AnimationMediator::OnSyncronizeAnimations->add(this, &QuickAnimation::synchronize);
}

void QuickAnimation::stopSequence() {
    _seq.kill();
}

void QuickAnimation::synchronize(const Text& group) {
    if (group == _syncronizationGroup) _seq.restart();
}

void QuickAnimation::onDestroyed() {
    Tweens::current().kill(this);
}

void QuickTween::onStarted() {
    Kind kind = quickTweenAnim == AnimType::Swivel ? Kind::Swivel : static_cast<Kind>(quickTweenAnim);
    _seq = QuickAnimation::make(kind, object(), quickTweenDuration, quickTweenDelay);
    if (quickTweenSyncronizationGroup.empty()) return;
    AnimationMediator::OnSyncronizeAnimations->add(this, [this](const Text& group) {
        if (group == quickTweenSyncronizationGroup) _seq.restart();
    });
}

#include "fx/flight/bursts.hpp"

#include <numbers>

#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/whim.hpp"
#include "fx/tween/flight_paths.hpp"

namespace {
float anyOf(float least, float most) {
    return static_cast<float>(whim().number(least, most));
}
}  // namespace

Sequence& ABAnimation::Burst(Sequence& sequence, const CopyMotion& motion, const FlyingArt& art, const Flight& flight) {
    for (int i = 0; i < flight.amount; ++i) {
        Object& copy = art.make(flight.parent);
        Sequence own = SetUpArt(copy, flight.from);
        motion(own, copy, flight.to, flight.duration);
        if (flight.endScale != 1) own.insert(0, tween::scaleTo(copy, flight.endScale, flight.duration));
        own.onComplete([copy = Airborne(copy), take = flight.onArrival] {
            if (take)
                take(copy.handOver());
            else
                copy.land();
        });
        if (i == 0) own.call(flight.onFirst);
        sequence.join(own.delay(i * flight.interval));
    }
    return sequence;
}

void ABAnimation::Anim_BurstSuck(Sequence& sequence, Object& copy, const ScreenPosition& to, double duration) {
    Vec2 aside{anyOf(-75, 75), anyOf(-75, 75)};
    sequence.append(tween::scaleTo(copy, 1.2f, duration * 0.33))
        .join(tween::moveBy(copy, aside, duration * 0.33))
        .append(tween::moveWorldTo(copy, to.position(), duration * 0.33).ease(Ease::InOutQuad))
        .append(tween::scaleTo(copy, 0, duration * 0.1))
        .insert(0, tween::turnTo(copy, 0, duration * 0.33));
}

void ABAnimation::Anim_BurstFade(Sequence& sequence, Object& copy, const ScreenPosition&, double duration) {
    Vec2 aside{anyOf(-75, 75), anyOf(-75, 75)};
    CanvasGroup* group = copy.get<CanvasGroup>();
    sequence.append(tween::scaleTo(copy, 1.2f, duration * 0.33))
        .join(tween::moveBy(copy, aside, duration * 0.33))
        .join(tween::fadeTo(group ? group : &copy.add<CanvasGroup>(), 0, duration))
        .append(tween::scaleTo(copy, 0, duration * 0.1))
        .insert(0, tween::turnTo(copy, 0, duration * 0.33));
}

void ABAnimation::Anim_LiftMovePlace(Sequence& sequence, Object& copy, const ScreenPosition& to, double duration) {
    sequence.append(tween::scaleTo(copy, 1, duration * 0.33).relative())
        .append(tween::moveWorldTo(copy, to.position(), duration * 0.33))
        .append(tween::scaleTo(copy, 0, duration * 0.1));
}

void ABAnimation::Anim_PopFly3D(Sequence& sequence, Object& copy, const ScreenPosition& to, double duration) {
    double out = duration * 0.66, home = duration * 0.33;
    Vec2 aside{anyOf(-75, 150), anyOf(-75, 75)};
    float lean = anyOf(-45, 45), spin = anyOf(-45, 45), turn = anyOf(-45, 45);
    sequence.append(tween::moveBy(copy, aside, out).ease(Ease::OutCirc))
        .join(tween::tiltTo(copy, {lean, spin + 1080}, out).ease(Ease::OutCirc))
        .join(tween::turnTo(copy, turn, out).ease(Ease::OutCirc))
        .append(tween::moveWorldTo(copy, to.position(), home).ease(Ease::InQuad))
        .join(tween::tiltTo(copy, {0, 1080}, home).ease(Ease::InQuad))
        .join(tween::turnTo(copy, 0, home).ease(Ease::InQuad))
        .join(tween::scaleTo(copy, 0.1f, home).ease(Ease::InQuad));
}

Sequence& ABAnimation::CircularBurst(Sequence& sequence, Object& copy, double duration, float angle, float radius,
                                     float offset, Vec2 centre, float startScale) {
    float radians = angle * std::numbers::pi_v<float> / 180, x = anyOf(-offset, offset), y = anyOf(-offset, offset);
    Vec2 aside = Vec2{std::cos(radians), std::sin(radians)} * radius + Vec2{x, y};
    return sequence.append(tween::moveWorldTo(copy, centre + aside * worldUnit(copy), duration))
        .joinCall([copy = Ref(&copy), startScale] {
            if (copy) copy->setScale(startScale);
        });
}

Sequence& ABAnimation::oneUp(Sequence& sequence, Object* art, Object* label, const OneUp& how) {
    if (!art && !label) return sequence;
    for (Object* original : {art, label}) {
        if (!original) continue;
        Object& copy = FlyingArt(original).make(how.parent);
        Sequence own = SetUpArt(copy, original);
        if (how.whiteOut && original == art)
            if (auto* graphic = copy.getBelow<Graphic>()) own.append(tween::overlayTo(graphic, Colour::white, 1, 0));
        own.append(tween::moveBy(copy, how.way, how.duration).ease(Ease::OutSine))
            .insert(how.duration / 2, tween::fadeTo(copy.get<CanvasGroup>(), 0, how.duration / 2))
            .call([copy = Airborne(copy)] { copy.land(); });
        sequence.join(own);
    }
    return sequence.call(how.onComplete);
}

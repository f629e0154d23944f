#include <cmath>

#include "engine/draw/graphic.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/motion/whim.hpp"
#include "framework/canvas/canvas_manager.hpp"
#include "fx/flight/bursts.hpp"
#include "fx/tween/flight_paths.hpp"
#include "fx/tween/named_eases.hpp"
#include "fx/tween/overlays.hpp"

// The family of bursts on a circle: the copies part from a centre, each to its own place around it, and go on from
// there one after another.

namespace {
using namespace ABAnimation;
using namespace TweenSequenceExtensions;

constexpr float newbornScale = 0.6f, landingScale = 0.35f;

// Hands out the places on the circle.
struct Circle {
    explicit Circle(const Flight& flight)
        : angle(static_cast<float>(whim().integer(0, 359))),
          step(static_cast<float>(360 / std::max(1, flight.amount))) {}
    float next() { return std::exchange(angle, angle + step); }
    float angle, step;
};

void flashWhite(Sequence& sequence, Object& copy) {
    if (auto* graphic = copy.getBelow<Graphic>()) sequence.join(DOFlashWhite(graphic, 0.75));
}

// Out to its place, growing on the way; the later ones take longer, which strings them out.
void spread(Sequence& sequence, Object& copy, double duration, float angle, const Flight& flight, Vec2 centre) {
    CircularBurst(sequence, copy, duration, angle, flight.radius, flight.offset, centre, newbornScale);
    sequence.join(tween::scaleTo(copy, 1, duration).from(newbornScale * Vec2{1, 1}).ease(Ease::OutBack));
    flashWhite(sequence, copy);
    sequence.insert(0, tween::turnTo(copy, 0, flight.duration));
}

// The engine's own end scale would fight with the copies' scales.
Flight withoutOwn(Flight flight) {
    flight.interval = 0;
    flight.endScale = 1;
    return flight;
}
}  // namespace

Sequence& ABAnimation::BurstArc(Sequence& sequence, const FlyingArt& art, const Flight& flight) {
    Vec2 from = flight.from.position();
    int index = 0;
    auto motion = [&, circle = Circle(flight)](Sequence& own, Object& copy, const ScreenPosition& to,
                                               double duration) mutable {
        spread(own, copy, duration / 2 + index++ * flight.interval, circle.next(), flight, from);
        own.append(bezierTweenTransform(copy, duration, from, to.position(), Mirroring::Allowed))
            .join(tween::scaleTo(copy, landingScale * flight.endScale, duration));
    };
    return Burst(sequence, std::ref(motion), art, withoutOwn(flight));
}

Sequence& ABAnimation::BurstArcImmediate(Sequence& sequence, const FlyingArt& art, const Flight& flight,
                                         float startScale) {
    Vec2 from = flight.from.position();
    auto motion = [&, circle = Circle(flight)](Sequence& own, Object& copy, const ScreenPosition& to,
                                               double duration) mutable {
        CircularBurst(own, copy, 0, circle.next(), flight.radius, flight.offset, from, startScale);
        own.append(bezierTweenTransform(copy, duration, from, to.position(), Mirroring::Allowed))
            .join(tween::scaleTo(copy, flight.endScale, duration))
            .insert(0, tween::turnTo(copy, 0, duration))
            .insert(duration * 0.75, tween::fadeTo(copy.getBelow<Graphic>(), 0, 0.1125));
    };
    return Burst(sequence, std::ref(motion), art, withoutOwn(flight));
}

namespace {
// The reward itself goes to the middle and dissolves there.
void tweenToCentre(Sequence& sequence, const FlyingArt& art, const Flight& flight, Vec2 centre) {
    Object& main = art.make(flight.parent);
    sequence.append(SetUpArt(main, flight.from))
        .append(tween::moveWorldTo(main, centre, 0.3).ease(Ease::OutSine))
        .join(tween::scaleTo(main, 0, 0.3).ease(Ease::InSine));
    if (auto* graphic = main.getBelow<Graphic>()) sequence.join(DOFadeToWhite(graphic, 1, 0.3));
    sequence.call([main = Airborne(main)] { main.land(); });
}
}  // namespace

Sequence& ABAnimation::CenterBurstArc(Sequence& sequence, const FlyingArt& art, const Flight& flight) {
    const Object* layer = CanvasManager::GetLayer(CanvasManager::Layer::TopMost);
    Vec2 centre = layer ? layer->worldRect().centre() : flight.from.position();
    tweenToCentre(sequence, art, flight, centre);

    int index = 0;
    auto motion = [&, circle = Circle(flight)](Sequence& own, Object& copy, const ScreenPosition& to,
                                               double duration) mutable {
        copy.setWorldPosition(centre);
        spread(own, copy, duration / 2 + index++ * flight.interval, circle.next(), flight, centre);
        own.append(calculateTween(copy, duration, flight.from, to))
            .join(tween::scaleTo(copy, landingScale * flight.endScale, duration / 2));
    };
    return Burst(sequence, std::ref(motion), art, withoutOwn(flight));
}

ABAnimation::FloatingAtoBSequence ABAnimation::BurstArcFloat(Sequence& sequence, const FlyingArt& art,
                                                             const Flight& flight) {
    FloatingAtoBSequence floating;
    Vec2 from = flight.from.position();
    int index = 0;
    auto motion = [&, circle = Circle(flight)](Sequence& own, Object& copy, const ScreenPosition&,
                                               double duration) mutable {
        spread(own, copy, duration / 2 + index++ * flight.interval, circle.next(), flight, from);
        floating._floatingImages.push_back(copy);
    };
    Flight hovering = withoutOwn(flight);
    hovering.onArrival = [then = flight.onArrival](Object* copy) {
        IdleFloat(copy);
        if (then) then(copy);
    };
    Burst(sequence, std::ref(motion), art, hovering);

    auto flyOn = [copies = floating._floatingImages, flight] {
        for (const Airborne& copy : copies) {
            if (!copy.get()) continue;
            Vec2 start = flight.from.position(), end = flight.to.position();
            bezierTweenTransform(*copy.get(), flight.duration, start, end, Mirroring::Allowed).onComplete([copy] {
                copy.land();
            });
            tween::scaleTo(copy.get(), flight.endScale, flight.duration);
        }
    };
    floating._startSequence = sequence;
    floating._finalSequence.call(flyOn).pause();
    return floating;
}

void ABAnimation::IdleFloat(Object* object) {
    tween::shakePosition(object, 4, {.strength = {15, 15}, .vibrato = 1, .fade = false}).loops(-1);
}

Sequence& ABAnimation::FloatingAtoBSequence::triggerFinalAnimation() {
    auto flyOn = [copies = _floatingImages, last = _finalSequence]() mutable {
        for (const Airborne& copy : copies) Tweens::current().kill(copy.get());
        last.play();
    };
    if (_startSequence.active())
        _startSequence.onKill(flyOn);  // however it ends, nothing hovers for ever
    else
        flyOn();
    return _finalSequence;
}

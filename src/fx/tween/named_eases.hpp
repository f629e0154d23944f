#pragma once

#include "engine/motion/ease.hpp"

// The game's own eases, known by name. Whatever moves in more than one place moves along one of them.
enum class AnimationEase : uint8_t {
    EaseAntElastic1,  // draws back first, and swings a little when it is there
    EaseIn1,
    EaseInHoldOut1,  // lingers half way
    EaseInOut1,      // soft; the next two begin ever quicker
    EaseInOut2,
    EaseInOut3,
    EaseInOutElastic1,
    EaseInOutElastic2,
    EaseInOutElasticAggro,
    EaseOut,
    EaseOutElastic,  // overshoots and swings back
    EaseOutElasticSoft,
    BounceDiminish,  // falls and hops, each time lower
    BounceDiminish2,
};

// Their drawn curves, one set for the whole game, from the file curves/eases.json. What that lacks is logged once and
// moves along the default ease, so that a missing curve never stops a flight.
class AnimationCurveLibrary {
public:
    static const Easing& GetCurve(AnimationEase ease);

private:
    struct Curves;
};

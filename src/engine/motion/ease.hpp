#pragma once

#include <cstdint>
#include <memory>

class Curve;

// How a movement spends its time. "In" sets off gently, "Out" arrives gently.
enum class Ease : uint8_t {
    Linear,
    InSine,
    OutSine,
    InOutSine,
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InQuart,
    OutQuart,
    InOutQuart,
    InQuint,
    OutQuint,
    InOutQuint,
    InExpo,
    OutExpo,
    InOutExpo,
    InCirc,
    OutCirc,
    InOutCirc,
    InElastic,
    OutElastic,
    InOutElastic,
    InBack,
    OutBack,
    InOutBack,
    InBounce,
    OutBounce,
    InOutBounce
};

// An ease with its parameters, or a drawn curve from 0 to 1. Whoever names none gets Ease::OutQuad.
class Easing {
public:
    Easing(Ease kind = Ease::OutQuad);
    // Back: how far it overshoots. Elastic: how far it swings (at least 1), and the length of a swing.
    Easing(Ease kind, double strength, double period = 0.3);
    Easing(const Curve& curve);

    // The share of the way after a share of the time; it may leave 0..1 in between.
    double operator()(double time) const;

private:
    double in(double time) const;

    Ease _kind;
    float _strength, _period;
    std::shared_ptr<const Curve> _curve;
};

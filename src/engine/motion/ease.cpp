/*
 * Computes how far a movement has come after a share of its time. Each family is written once, as
 * its In form in Easing::in; operator() mirrors that for Out and joins two halves for InOut.
 * Family and side are worked out from the number of the Ease, so the order of that enum must match
 * Family and Side. A drawn curve, if there is one, replaces the formulas.
 */
#include "engine/motion/ease.hpp"

#include <cmath>
#include <numbers>

#include "engine/motion/curve.hpp"

namespace {
const EnumNames<Ease> easeNames("Ease", {{"Linear", Ease::Linear},
                                         {"InSine", Ease::InSine},
                                         {"OutSine", Ease::OutSine},
                                         {"InOutSine", Ease::InOutSine},
                                         {"InQuad", Ease::InQuad},
                                         {"OutQuad", Ease::OutQuad},
                                         {"InOutQuad", Ease::InOutQuad},
                                         {"InCubic", Ease::InCubic},
                                         {"OutCubic", Ease::OutCubic},
                                         {"InOutCubic", Ease::InOutCubic},
                                         {"InQuart", Ease::InQuart},
                                         {"OutQuart", Ease::OutQuart},
                                         {"InOutQuart", Ease::InOutQuart},
                                         {"InQuint", Ease::InQuint},
                                         {"OutQuint", Ease::OutQuint},
                                         {"InOutQuint", Ease::InOutQuint},
                                         {"InExpo", Ease::InExpo},
                                         {"OutExpo", Ease::OutExpo},
                                         {"InOutExpo", Ease::InOutExpo},
                                         {"InCirc", Ease::InCirc},
                                         {"OutCirc", Ease::OutCirc},
                                         {"InOutCirc", Ease::InOutCirc},
                                         {"InElastic", Ease::InElastic},
                                         {"OutElastic", Ease::OutElastic},
                                         {"InOutElastic", Ease::InOutElastic},
                                         {"InBack", Ease::InBack},
                                         {"OutBack", Ease::OutBack},
                                         {"InOutBack", Ease::InOutBack},
                                         {"InBounce", Ease::InBounce},
                                         {"OutBounce", Ease::OutBounce},
                                         {"InOutBounce", Ease::InOutBounce}});

// The eases stand in threes, in this order.
enum Family { Sine, Quad, Cubic, Quart, Quint, Expo, Circ, Elastic, Back, Bounce };
enum Side { In, Out, InOut };
// OutQuad is 5, so its place is 4: 4 / 3 = 1 is Quad and 4 % 3 = 1 is Out. Linear belongs to no
// family and must be sorted out before; its -1 would pass for Sine.
int place(Ease kind) {
    return static_cast<int>(kind) - 1;
}
Family family(Ease kind) {
    return static_cast<Family>(place(kind) / 3);
}
Side side(Ease kind) {
    return static_cast<Side>(place(kind) % 3);
}

double inElastic(double t, double swing, double period) {
    if (t <= 0 || t >= 1) return t;
    constexpr double circle = 2 * std::numbers::pi;
    // Shifts the wave so that it reaches exactly 1 at t = 1. A swing of 1 has its peak there, a
    // quarter period; a swing of 2 needs a sine of 0.5, a twelfth of a period.
    double shift = swing <= 1 ? period / 4 : period / circle * std::asin(1 / swing);
    return -std::max(1.0, swing) * std::exp2(10 * (t - 1)) * std::sin((t - 1 - shift) * circle / period);
}

double outBounce(double t) {
    constexpr double height = 7.5625, width = 2.75;
    if (t < 1 / width) return height * t * t;
    // Each later bounce is the same parabola, moved to its own middle and raised by its floor. The
    // pieces meet at 1: at t = 1 / 2.75 the first gives 1, and the second 0.25 + 0.75.
    double middle = t < 2 / width ? 1.5 : t < 2.5 / width ? 2.25 : 2.625;
    double floor = t < 2 / width ? 0.75 : t < 2.5 / width ? 0.9375 : 0.984375;
    t -= middle / width;
    return height * t * t + floor;
}
}  // namespace

// With 1.70158 the In form of Back dips to about -0.1, near t = 0.42.
Easing::Easing(Ease kind) : Easing(kind, kind != Ease::Linear && family(kind) == Back ? 1.70158 : 1) {}

Easing::Easing(Ease kind, double strength, double period)
    : _kind(kind), _strength(static_cast<float>(strength)), _period(static_cast<float>(period)) {
    // Each half of an InOut is shown at half height. The raised strength dips to about -0.2, which
    // halves to the same -0.1.
    if (kind == Ease::InOutBack) _strength *= 1.525f;
    // Each half also takes half the time: a period of 0.3 becomes 0.45 and lasts 0.225 of the
    // whole.
    if (kind == Ease::InOutElastic) _period *= 1.5f;
}

Easing::Easing(const Curve& curve) : Easing(Ease::Linear) {
    // Copies of the easing share this one curve. An empty curve is not kept, so the easing stays
    // Linear instead of giving 0 throughout.
    if (!curve.empty()) _curve = std::make_shared<Curve>(curve);
}

double Easing::operator()(double time) const {
    if (_curve) return _curve->at(time);
    if (_kind == Ease::Linear) return time;
    switch (side(_kind)) {
        case In:
            return in(time);
        case Out:
            // Turned round in time and value: OutQuad at 0.25 is 1 - 0.75 * 0.75 = 0.4375.
            return 1 - in(1 - time);
        default:
            // InOutQuad at 0.75 is 1 - 0.25 / 2 = 0.875; both halves meet at 0.5.
            return time < 0.5 ? in(2 * time) / 2 : 1 - in(2 - 2 * time) / 2;
    }
}

double Easing::in(double t) const {
    switch (family(_kind)) {
        case Sine:
            return 1 - std::cos(t * std::numbers::pi / 2);
        case Quad:
            return t * t;
        case Cubic:
            return t * t * t;
        case Quart:
            return t * t * t * t;
        case Quint:
            return t * t * t * t * t;
        case Expo:
            // Without the test a start at 0 would jump to exp2(-10), about 0.001.
            return t <= 0 ? 0 : std::exp2(10 * (t - 1));
        case Circ:
            return 1 - std::sqrt(std::max(0.0, 1 - t * t));
        case Elastic:
            return inElastic(t, _strength, _period);
        case Back:
            return t * t * ((_strength + 1) * t - _strength);
        case Bounce:
            // Bounce is written as its Out form, so here In is the mirrored one.
            return 1 - outBounce(1 - t);
    }
    return t;
}

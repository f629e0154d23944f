#include <numbers>

#include "engine/motion/move.hpp"
#include "engine/motion/whim.hpp"

// Shakes and punches: a value leaves its place for one offset after the other and comes back to it.

namespace {
using Offsets = std::vector<Vec2>;

ValueMotion::Way through(Offsets offsets) {
    return [offsets = std::move(offsets)](const Numbers& from, const Numbers&, double share) {
        double at = std::clamp(share, 0.0, 1.0) * static_cast<double>(offsets.size());
        size_t next = std::min(static_cast<size_t>(at), offsets.size() - 1);
        auto part = static_cast<float>(at - static_cast<double>(next));
        Vec2 before = next > 0 ? offsets[next - 1] : Vec2{};
        Vec2 offset = mix(before, offsets[next], part * part * (3 - 2 * part));
        return Numbers{from[0] + offset.x, from[1] + offset.y};
    };
}

size_t swings(int perSecond, double seconds) {
    return static_cast<size_t>(std::clamp(perSecond * seconds, 2.0, 1000.0));
}

Offsets shakes(const tween::Shake& shake, double seconds) {
    Random& random = whim();
    Offsets offsets(swings(shake.vibrato, seconds));
    double angle = random.number(0, 360);
    for (size_t i = 0; i + 1 < offsets.size(); ++i) {
        double radians = angle * std::numbers::pi / 180;
        float fade = shake.fade ? 1 - static_cast<float>(i) / static_cast<float>(offsets.size()) : 1;
        Vec2 direction{static_cast<float>(std::cos(radians)), static_cast<float>(std::sin(radians))};
        offsets[i] = direction * shake.strength * fade;
        angle += 180 + random.number(-shake.randomness, shake.randomness);
    }
    return offsets;
}

// Along one line, as a rotation has only one; randomness then weakens single swings.
Offsets wobbles(const tween::Shake& shake, double seconds) {
    Random& random = whim();
    Offsets offsets(swings(shake.vibrato, seconds));
    float side = random.percent(50) ? 1 : -1;
    for (size_t i = 0; i + 1 < offsets.size(); ++i, side = -side) {
        float fade = shake.fade ? 1 - static_cast<float>(i) / static_cast<float>(offsets.size()) : 1;
        auto weaker = static_cast<float>(1 - random.number(0, std::min(shake.randomness, 90.0) / 180));
        offsets[i].x = side * shake.strength.x * fade * weaker;
    }
    return offsets;
}

Offsets punches(Vec2 punch, double seconds, int vibrato, double elasticity) {
    Offsets offsets(swings(vibrato, seconds));
    for (size_t i = 0; i + 1 < offsets.size(); ++i) {
        float fade = 1 - static_cast<float>(i) / static_cast<float>(offsets.size());
        offsets[i] = punch * (i % 2 == 0 ? fade : -fade * static_cast<float>(elasticity));
    }
    return offsets;
}

// They end where they begin: the end is "by nothing".
Tween shaken(Tween made, Offsets offsets) {
    static_cast<ValueMotion&>(*made.motion()).setWay(through(std::move(offsets)));
    return made.relative().ease(Ease::Linear);
}
}  // namespace

namespace tween {

Tween shakePosition(OnObject object, double seconds, const Shake& shake) {
    return shaken(moveTo(object, {}, seconds), shakes(shake, seconds));
}
Tween shakeRotation(OnObject object, double seconds, const Shake& shake) {
    return shaken(turnTo(object, 0, seconds, Turn::Full), wobbles(shake, seconds));
}

Tween punchPosition(OnObject object, Vec2 punch, double seconds, int vibrato, double elasticity) {
    return shaken(moveTo(object, {}, seconds), punches(punch, seconds, vibrato, elasticity));
}
Tween punchRotation(OnObject object, float degrees, double seconds, int vibrato, double elasticity) {
    return shaken(turnTo(object, 0, seconds, Turn::Full), punches({degrees, 0}, seconds, vibrato, elasticity));
}
Tween punchScale(OnObject object, Vec2 punch, double seconds, int vibrato, double elasticity) {
    return shaken(scaleTo(object, Vec2{}, seconds), punches(punch, seconds, vibrato, elasticity));
}

}  // namespace tween

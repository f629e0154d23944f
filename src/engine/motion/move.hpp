#pragma once

#include "engine/motion/kinds/path.hpp"
#include "engine/motion/tween.hpp"
#include "engine/scene/object.hpp"

// Ready-made tweens for everything that an object has.
namespace tween {
using OnObject = On<Object>;

// The anchored position: what widgets are placed with.
Tween moveTo(OnObject object, Vec2 position, double seconds);
Tween moveXTo(OnObject object, float x, double seconds);
Tween moveYTo(OnObject object, float y, double seconds);
inline Tween moveBy(OnObject object, Vec2 way, double seconds) {
    return moveTo(object, way, seconds).relative();
}
// From the parent's pivot.
Tween moveLocalTo(OnObject object, Vec2 position, double seconds);
Tween moveLocalXTo(OnObject object, float x, double seconds);
Tween moveLocalYTo(OnObject object, float y, double seconds);
// On the screen.
Tween moveWorldTo(OnObject object, Vec2 position, double seconds);
Tween moveWorldXTo(OnObject object, float x, double seconds);
Tween moveWorldYTo(OnObject object, float y, double seconds);

enum class Space { Anchored, Local, World };
Tween moveAlong(OnObject object, Path path, double seconds, Space space = Space::World);
// Hops so high, once or several times, on the way to a place.
Tween jumpTo(OnObject object, Vec2 position, float height, int jumps, double seconds, Space space = Space::Anchored);

Tween scaleTo(OnObject object, Vec2 scale, double seconds);
inline Tween scaleTo(OnObject object, float scale, double seconds) {
    return scaleTo(object, Vec2{scale, scale}, seconds);
}
Tween scaleXTo(OnObject object, float scale, double seconds);
Tween scaleYTo(OnObject object, float scale, double seconds);

// Degrees, anticlockwise. The short way is at most half a turn; otherwise it turns by the whole difference.
enum class Turn { Short, Full };
Tween turnTo(OnObject object, float degrees, double seconds, Turn turn = Turn::Short);
Tween turnBy(OnObject object, float degrees, double seconds);
Tween tiltTo(OnObject object, Vec2 degrees, double seconds);

Tween sizeTo(OnObject object, Vec2 size, double seconds);
Tween heightTo(OnObject object, float height, double seconds);
Tween pivotTo(OnObject object, Vec2 pivot, double seconds);  // the art moves
Tween anchorsTo(OnObject object, Vec2 min, Vec2 max, double seconds);

// Trembles around where it is and ends there.
struct Shake {
    Vec2 strength{5, 5};     // units or degrees, for each axis
    int vibrato = 10;        // shakes a second
    double randomness = 90;  // degrees by which each leaves the line of the one before
    bool fade = true;
};
Tween shakePosition(OnObject object, double seconds, const Shake& shake = {});
Tween shakeRotation(OnObject object, double seconds, const Shake& shake = {});  // by strength.x

// Struck once, it swings back and forth until it rests. Elasticity is how far it swings to the other side.
Tween punchPosition(OnObject object, Vec2 punch, double seconds, int vibrato = 10, double elasticity = 1);
Tween punchRotation(OnObject object, float degrees, double seconds, int vibrato = 10, double elasticity = 1);
Tween punchScale(OnObject object, Vec2 punch, double seconds, int vibrato = 10, double elasticity = 1);
}  // namespace tween

#pragma once

#include "engine/motion/move.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/canvas/screen_position.hpp"

// The ways along which art flies across the screen. Where a way ends is read when the step is made; it begins wherever
// the art is when its turn comes. Lengths are in the art's own layer, so that arcs look alike on every screen.
namespace ABAnimation {
// Each axis in its own time, which bends the way.
Sequence& EasedMovement(Sequence& sequence, Object& art, const ScreenPosition& to, double duration, const Easing& x,
                        const Easing& y);
Sequence& Anim_ArcUp(Sequence& sequence, Object& art, const ScreenPosition& to, double duration);
Sequence& Anim_ArcHorizontal(Sequence& sequence, Object& art, const ScreenPosition& to, double duration);
Sequence& Anim_CurveUp(Sequence& sequence, Object& art, const ScreenPosition& to, double duration);

// A bow to `end`. A handle says how far along the way it pulls, for each axis: {0, 1} pulls straight up or down first.
Tween bezierTweenTransform(Object& art, double duration, Vec2 end, Vec2 startHandle, Vec2 endHandle);
// Across first and then towards the end, or the other way round where that bends away from the straight line.
enum class Mirroring { Allowed, Never };
Tween bezierTweenTransform(Object& art, double duration, Vec2 start, Vec2 end, Mirroring mirroring);
// Up and over, as something thrown.
enum class Throw { AsItFalls, Down };
Tween bezierTweenTransformParabola(Object& art, double duration, Vec2 end, float height, Mirroring mirroring,
                                   Throw direction = Throw::AsItFalls);
// The bow that suits how both places lie to each other; it takes half the duration.
Sequence calculateTween(Object& art, double duration, const ScreenPosition& from, const ScreenPosition& to);

// A banner that slides in with a tilt and rights itself, and one that leaves.
Sequence& Anim_AngledTransitionIn(Sequence& sequence, Object& art, const ScreenPosition& from,
                                  const ScreenPosition& to);
Sequence& Anim_AngledTransitionOut(Sequence& sequence, Object& art, const ScreenPosition& from,
                                   const ScreenPosition& to);

// Screen pixels for one unit of the layer that the object stands in.
float worldUnit(const Object& object);
}  // namespace ABAnimation

#include "fx/tween/flight_paths.hpp"

#include <cmath>

#include "fx/tween/named_eases.hpp"

namespace {
Tween along(Object& art, Vec2 firstHandle, Vec2 secondHandle, Vec2 end, double duration) {
    return tween::moveAlong(art, Path::bezier(firstHandle, secondHandle, end), duration);
}

// Points further away than this are seen in their direction only.
Vec2 direction(Vec2 point) {
    return point.length() <= 0.00001f ? Vec2{} : point.unit();
}
}  // namespace

float ABAnimation::worldUnit(const Object& object) {
    const Affine& world = object.parent() ? object.parent()->world() : object.world();
    return world.applyToVector({1, 0}).length();
}

Sequence& ABAnimation::EasedMovement(Sequence& sequence, Object& art, const ScreenPosition& to, double duration,
                                     const Easing& x, const Easing& y) {
    Vec2 end = to.position();
    return sequence.append(tween::moveWorldXTo(art, end.x, duration).ease(x))
        .join(tween::moveWorldYTo(art, end.y, duration).ease(y));
}
Sequence& ABAnimation::Anim_ArcUp(Sequence& sequence, Object& art, const ScreenPosition& to, double duration) {
    return EasedMovement(sequence, art, to, duration, Ease::InSine, Ease::OutSine);
}
Sequence& ABAnimation::Anim_ArcHorizontal(Sequence& sequence, Object& art, const ScreenPosition& to, double duration) {
    return EasedMovement(sequence, art, to, duration, Ease::OutSine, Ease::InSine);
}
Sequence& ABAnimation::Anim_CurveUp(Sequence& sequence, Object& art, const ScreenPosition& to, double duration) {
    return EasedMovement(sequence, art, to, duration, Ease::Linear, Ease::OutQuad);
}

Tween ABAnimation::bezierTweenTransform(Object& art, double duration, Vec2 end, Vec2 startHandle, Vec2 endHandle) {
    Vec2 start = art.worldPosition(), way = end - start;
    return along(art, start + startHandle * way, start + endHandle * way, end, duration);
}

Tween ABAnimation::bezierTweenTransform(Object& art, double duration, Vec2 start, Vec2 end, Mirroring mirroring) {
    Vec2 at = direction(art.worldPosition()), s = direction(start), e = direction(end);
    float side = (e.x - s.x) * (e.y - at.y) - (at.x - s.x) * (e.y - s.y);
    if (side <= 0 && mirroring == Mirroring::Allowed)
        return bezierTweenTransform(art, duration, end, {0, 0.5f}, {0.5f, 1});
    return bezierTweenTransform(art, duration, end, {0.5f, 0}, {1, 0.5f});
}

Tween ABAnimation::bezierTweenTransformParabola(Object& art, double duration, Vec2 end, float height,
                                                Mirroring mirroring, Throw direction) {
    Vec2 start = art.worldPosition();
    float rise = end.y - start.y;
    if (std::abs(rise) < 0.01f) rise = 0.01f;  // level ends are thrown like all others
    float lift = end.y / std::abs(rise) / 0.75f * height;
    if (std::abs(lift) <= 1) lift = std::copysign(1 + std::abs(lift), height);
    if (rise < 0 && mirroring == Mirroring::Never) lift = -lift;
    if (direction == Throw::Down) lift = std::abs(lift);
    float top = start.y + lift * rise;
    return along(art, {start.x, top}, {end.x, top}, end, duration);
}

Sequence ABAnimation::calculateTween(Object& art, double duration, const ScreenPosition& from,
                                     const ScreenPosition& to) {
    constexpr float near = 10, loop = 100;
    double half = duration / 2;
    float unit = worldUnit(art);
    Vec2 at = art.worldPosition(), start = from.position(), end = to.position(), middle = mix(start, end, 0.5f);
    float radius = distance(start, middle);
    bool upright = std::abs(end.x - start.x) < near * unit, level = std::abs(end.y - start.y) < near * unit;

    Sequence sequence;
    if (upright && level) {
        float top = end.y + loop * unit;
        return sequence.append(along(art, {(at.x + end.x) / 2, top}, {end.x, top}, end, half));
    }
    if (level) {
        Vec2 top = middle + Vec2{0, radius};
        return sequence.append(along(art, top, top, end, half));
    }
    if (upright) {
        Vec2 left = middle - Vec2{radius, 0};
        return sequence.append(along(art, left, left, end, half));
    }
    return Anim_ArcHorizontal(sequence, art, end, half);
}

Sequence& ABAnimation::Anim_AngledTransitionIn(Sequence& sequence, Object& art, const ScreenPosition& from,
                                               const ScreenPosition& to) {
    using enum AnimationEase;
    art.setWorldPosition(from.position());
    art.setRotation(-10);
    return sequence.join(tween::moveWorldTo(art, to.position(), 0.5).ease(AnimationCurveLibrary::GetCurve(EaseOut)))
        .join(tween::turnTo(art, 0, 1.25).ease(AnimationCurveLibrary::GetCurve(EaseOutElastic)));
}
Sequence& ABAnimation::Anim_AngledTransitionOut(Sequence& sequence, Object& art, const ScreenPosition& from,
                                                const ScreenPosition& to) {
    using enum AnimationEase;
    art.setWorldPosition(from.position());
    return sequence.join(tween::moveWorldTo(art, to.position(), 0.5).ease(AnimationCurveLibrary::GetCurve(EaseIn1)))
        .join(tween::turnTo(art, 5, 1.25).ease(AnimationCurveLibrary::GetCurve(EaseOutElastic)));
}

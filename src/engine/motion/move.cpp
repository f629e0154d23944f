#include "engine/motion/move.hpp"

namespace {
// A tween on a property with these accessors; the object is there whenever they are called.
template <class T, class Read, class Write>
Tween on(tween::OnObject target, Read read, Write write, const T& end, double seconds) {
    Object* object = target.get();
    return tween::to(
        object, [object, read] { return std::invoke(read, *object); },
        [object, write](const T& value) { std::invoke(write, *object, value); }, end, seconds);
}

using PlaceRead = Vec2 (Place::*)() const;
using PlaceWrite = void (Place::*)(Vec2);

// One axis; the other stays as others leave it.
template <float Vec2::* axis>
Tween onAxis(tween::OnObject target, PlaceRead read, PlaceWrite write, float end, double seconds) {
    return on<float>(
        target, [read](Object& o) { return (o.*read)().*axis; },
        [read, write](Object& o, float value) {
            Vec2 now = (o.*read)();
            now.*axis = value;
            (o.*write)(now);
        },
        end, seconds);
}

struct Access {
    PlaceRead read;
    PlaceWrite write;
};
Access position(tween::Space space) {
    if (space == tween::Space::Anchored) return {&Place::anchoredPosition, &Place::setAnchoredPosition};
    if (space == tween::Space::Local) return {&Place::localPosition, &Place::setLocalPosition};
    return {&Place::worldPosition, &Place::setWorldPosition};
}

constexpr PlaceWrite setScale = &Place::setScale;

Tween withWay(Tween made, ValueMotion::Way way) {
    static_cast<ValueMotion&>(*made.motion()).setWay(std::move(way));
    return made;
}
}  // namespace

namespace tween {

Tween moveTo(OnObject object, Vec2 position, double seconds) {
    return on<Vec2>(object, &Place::anchoredPosition, &Place::setAnchoredPosition, position, seconds);
}
Tween moveXTo(OnObject object, float x, double seconds) {
    return onAxis<&Vec2::x>(object, &Place::anchoredPosition, &Place::setAnchoredPosition, x, seconds);
}
Tween moveYTo(OnObject object, float y, double seconds) {
    return onAxis<&Vec2::y>(object, &Place::anchoredPosition, &Place::setAnchoredPosition, y, seconds);
}
Tween moveLocalTo(OnObject object, Vec2 position, double seconds) {
    return on<Vec2>(object, &Place::localPosition, &Place::setLocalPosition, position, seconds);
}
Tween moveLocalXTo(OnObject object, float x, double seconds) {
    return onAxis<&Vec2::x>(object, &Place::localPosition, &Place::setLocalPosition, x, seconds);
}
Tween moveLocalYTo(OnObject object, float y, double seconds) {
    return onAxis<&Vec2::y>(object, &Place::localPosition, &Place::setLocalPosition, y, seconds);
}
Tween moveWorldTo(OnObject object, Vec2 position, double seconds) {
    return on<Vec2>(object, &Place::worldPosition, &Place::setWorldPosition, position, seconds);
}
Tween moveWorldXTo(OnObject object, float x, double seconds) {
    return onAxis<&Vec2::x>(object, &Place::worldPosition, &Place::setWorldPosition, x, seconds);
}
Tween moveWorldYTo(OnObject object, float y, double seconds) {
    return onAxis<&Vec2::y>(object, &Place::worldPosition, &Place::setWorldPosition, y, seconds);
}

Tween moveAlong(OnObject object, Path path, double seconds, Space space) {
    Access access = position(space);
    Tween made = on<Vec2>(object, access.read, access.write, path.end(), seconds);
    auto started = std::make_shared<std::pair<Path, bool>>(std::move(path), false);
    return withWay(made, [started](const Numbers& from, const Numbers&, double share) {
        if (!std::exchange(started->second, true)) started->first.setOff(NumbersOf<Vec2>::join(from));
        return NumbersOf<Vec2>::split(started->first.at(share));
    });
}

Tween jumpTo(OnObject object, Vec2 position_, float height, int jumps, double seconds, Space space) {
    Access access = position(space);
    Tween made = on<Vec2>(object, access.read, access.write, position_, seconds);
    return withWay(made, [height, jumps](const Numbers& from, const Numbers& to, double share) {
        double hop = share * std::max(1, jumps);
        hop -= std::floor(hop);
        return Numbers{from[0] + (to[0] - from[0]) * share,
                       from[1] + (to[1] - from[1]) * share + 4 * static_cast<double>(height) * hop * (1 - hop)};
    });
}

Tween scaleTo(OnObject object, Vec2 scale, double seconds) {
    return on<Vec2>(object, &Place::scale, setScale, scale, seconds);
}
Tween scaleXTo(OnObject object, float scale, double seconds) {
    return onAxis<&Vec2::x>(object, &Place::scale, setScale, scale, seconds);
}
Tween scaleYTo(OnObject object, float scale, double seconds) {
    return onAxis<&Vec2::y>(object, &Place::scale, setScale, scale, seconds);
}

Tween turnTo(OnObject object, float degrees, double seconds, Turn turn) {
    Tween made = on<float>(object, &Place::rotation, &Place::setRotation, degrees, seconds);
    if (turn == Turn::Short) static_cast<ValueMotion&>(*made.motion()).setShortWay();
    return made;
}
Tween turnBy(OnObject object, float degrees, double seconds) {
    return turnTo(object, degrees, seconds, Turn::Full).relative();
}
Tween tiltTo(OnObject object, Vec2 degrees, double seconds) {
    return on<Vec2>(object, &Place::tilt, &Place::setTilt, degrees, seconds);
}

Tween sizeTo(OnObject object, Vec2 size, double seconds) {
    return on<Vec2>(object, &Place::size, &Place::setSize, size, seconds);
}
Tween heightTo(OnObject object, float height, double seconds) {
    return onAxis<&Vec2::y>(object, &Place::size, &Place::setSize, height, seconds);
}
Tween pivotTo(OnObject object, Vec2 pivot, double seconds) {
    return on<Vec2>(object, &Place::pivot, &Place::setPivot, pivot, seconds);
}
Tween anchorsTo(OnObject target, Vec2 min, Vec2 max, double seconds) {
    Object* object = target.get();
    auto motion = std::make_shared<ValueMotion>(
        [object] {
            Vec2 low = object->anchorMin(), high = object->anchorMax();
            return Numbers{low.x, low.y, high.x, high.y};
        },
        [object](const Numbers& n) {
            auto low = NumbersOf<Vec2>::join(n), high = NumbersOf<Vec2>::join({n[2], n[3]});
            object->setAnchors(low, high);
        },
        Numbers{min.x, min.y, max.x, max.y}, seconds);
    return start(std::move(motion)).target(object);
}

}  // namespace tween

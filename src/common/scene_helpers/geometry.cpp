#include "common/scene_helpers/geometry.hpp"

#include "engine/draw/graphic.hpp"
#include "engine/draw/tap_area.hpp"
#include "engine/layout/layout.hpp"
#include "engine/motion/move.hpp"
#include "framework/root/game.hpp"

namespace {
bool counts(const Component& component, Helpers::BoundingMethod method) {
    auto* graphic = dynamic_cast<const Graphic*>(&component);
    if (!graphic) return false;
    if (method == Helpers::BoundingMethod::TapAreas) return graphic->takesTaps();
    return !dynamic_cast<const TapArea*>(graphic);
}
}  // namespace

Rect Helpers::Bounds(const Object& object, BoundingMethod boundingMethod, bool includingChildren) {
    Rect around;
    for (const Component* component : object.liveComponents())
        if (counts(*component, boundingMethod)) around = object.worldRect();
    if (includingChildren)
        for (const Object* child : object.liveChildren())
            around = around.joined(Bounds(*child, boundingMethod, includingChildren));
    return around;
}
Rect Helpers::Bounds(const std::vector<Ref<Object>>& objects, BoundingMethod boundingMethod, bool includingChildren) {
    Rect around;
    for (const Ref<Object>& object : objects)
        if (object) around = around.joined(Bounds(*object, boundingMethod, includingChildren));
    return around;
}

Rect Helpers::InverseTransformBounds(const Object& transform, const Rect& worldBounds) {
    return transform.world().inverse().apply(worldBounds);
}
std::array<Vec2, 4> Helpers::Corners(const Rect& bounds) {
    return {bounds.position(), Vec2{bounds.endX(), bounds.y}, Vec2{bounds.x, bounds.endY()}, bounds.end()};
}
float Helpers::getRelativeHeight(const Object& object) {
    return object.worldRect().height;
}

void Helpers::SetLayerRecursively(Object& object, int layer) {
    object.setLayer(layer);
    for (Object* child : object.children()) SetLayerRecursively(*child, layer);
}

void Helpers::UpdateLayoutGroup(Object& layoutObject, Action onUpdate) {
    if (!onUpdate) onUpdate = [] {};
    if (!layoutObject.get<LayoutControl>()) return onUpdate();
    Game::WaitTillEndOfFrame([group = Ref<Object>(&layoutObject), onUpdate = std::move(onUpdate)] {
        if (group) {
            group->layoutChanged();
            Layout::rebuild(*group);
        }
        onUpdate();
    });
}

Tween Helpers::TweenSizeFixed(Object& object, Vec2 size, double duration) {
    return tween::sizeTo(object, size, duration);
}
void Helpers::ScrollToObject(Object& object, ::ScrollToObject::PlacementType placement, double duration,
                             Action onScrollComplete) {
    ::ScrollToObject::start(object, placement, duration, std::move(onScrollComplete));
}

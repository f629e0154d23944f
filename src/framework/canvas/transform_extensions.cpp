#include "framework/canvas/transform_extensions.hpp"

#include <array>
#include <cmath>

#include "engine/layout/layout.hpp"
#include "engine/ui/scroll_view.hpp"

void TransformExtensions::SetCanvasLayer(Object& object, CanvasManager::Layer layer, Placement placement) {
    if (Object* container = CanvasManager::GetLayer(layer)) object.setParent(container, placement);
}

void TransformExtensions::SetLayer(Object& object, int layer) {
    object.setLayer(layer);
    for (Object* child : object.liveChildren()) SetLayer(*child, layer);
}

void TransformExtensions::LookAt(Object& object, Vec2 target, float offset) {
    Vec2 way = target - object.worldPosition();
    float above = object.parent() ? object.parent()->worldRotation() : 0;
    object.setRotation(std::atan2(way.y, way.x) * 57.29578f + offset - above);
}

Vec2 RectLayoutExtensions::TransformAnchoredPosition(const Object& from, const Object& to, Vec2 anchoredPosition) {
    return anchoredPosition + to.toLocal(from.worldPosition());
}

void RectLayoutExtensions::SetAndStretchToParentSize(Object& rect) {
    rect.setPivot({0.5f, 0.5f});
    rect.stretch();
}

namespace {
std::array<Vec2, 4> corners(const Object& object) {
    Rect rect = object.rect();
    return {object.toWorld(rect.position()), object.toWorld({rect.x, rect.endY()}), object.toWorld(rect.end()),
            object.toWorld({rect.endX(), rect.y})};
}
}  // namespace

int RendererExtensions::CountCornersVisibleFrom(const Object& rect, const Object& viewport) {
    Rect window = viewport.worldRect();
    int inside = 0;
    for (Vec2 corner : corners(rect)) inside += window.contains(corner);
    return inside;
}

bool RendererExtensions::IsVisibleFrom(const Object& rect, const Object& viewport) {
    return rect.active() && CountCornersVisibleFrom(rect, viewport) > 0;
}
bool RendererExtensions::IsFullyVisibleFrom(const Object& rect, const Object& viewport) {
    return rect.active() && CountCornersVisibleFrom(rect, viewport) == 4;
}
bool RendererExtensions::IsAboveOf(const Object& rect, const Object& viewport) {
    return rect.active() && isAboveOf(rect, viewport);
}
bool RendererExtensions::IsBelowOf(const Object& rect, const Object& viewport) {
    return rect.active() && isBelowOf(rect, viewport);
}
bool RendererExtensions::IsLeftOf(const Object& rect, const Object& viewport) {
    return rect.active() && isLeftOf(rect, viewport);
}
bool RendererExtensions::IsRightOf(const Object& rect, const Object& viewport) {
    return rect.active() && isRightOf(rect, viewport);
}

bool RendererExtensions::isAboveOf(const Object& rect, const Object& viewport) {
    return rect.worldRect().endY() > viewport.worldRect().endY();
}
bool RendererExtensions::isBelowOf(const Object& rect, const Object& viewport) {
    return rect.worldRect().y < viewport.worldRect().y;
}
bool RendererExtensions::isLeftOf(const Object& rect, const Object& viewport) {
    return rect.worldRect().x < viewport.worldRect().x;
}
bool RendererExtensions::isRightOf(const Object& rect, const Object& viewport) {
    return rect.worldRect().x > viewport.worldRect().endX();
}

void RendererExtensions::SnapTo(ScrollView& scroller, const Object& child) {
    Object* content = scroller.content();
    if (!content) return;
    Layout::current().settle();
    Vec2 way = scroller.object().toLocal(content->worldPosition()) - scroller.object().toLocal(child.worldPosition());
    content->setAnchoredPosition({scroller.horizontal() ? way.x : content->anchoredPosition().x,
                                  scroller.vertical() ? way.y : content->anchoredPosition().y});
}

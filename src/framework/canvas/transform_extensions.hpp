#pragma once

#include "framework/canvas/canvas_manager.hpp"

class ScrollView;

namespace TransformExtensions {
void SetCanvasLayer(Object& object, CanvasManager::Layer layer, Placement placement = Placement::KeepLocal);
// The render layer, of everything below as well.
void SetLayer(Object& object, int layer);
// Turns the object so that its right side points at a place in the world, plus so many degrees.
void LookAt(Object& object, Vec2 target, float offset);
}  // namespace TransformExtensions

namespace RectLayoutExtensions {
// The art stays where it is.
inline void SetPivot(Object* rect, Vec2 pivot) {
    if (rect) rect->setPivotInPlace(pivot);
}
// The same place, measured from another rectangle.
Vec2 TransformAnchoredPosition(const Object& from, const Object& to, Vec2 anchoredPosition);
void SetAndStretchToParentSize(Object& rect);
}  // namespace RectLayoutExtensions

// Where a rectangle lies on the screen, seen from a window such as a scroll view's.
namespace RendererExtensions {
int CountCornersVisibleFrom(const Object& rect, const Object& viewport);
// These need the object to be active …
bool IsVisibleFrom(const Object& rect, const Object& viewport);
bool IsFullyVisibleFrom(const Object& rect, const Object& viewport);
bool IsAboveOf(const Object& rect, const Object& viewport);  // sticks out on that side
bool IsBelowOf(const Object& rect, const Object& viewport);
bool IsLeftOf(const Object& rect, const Object& viewport);
bool IsRightOf(const Object& rect, const Object& viewport);  // lies outside on that side
// … and these do not.
bool isAboveOf(const Object& rect, const Object& viewport);
bool isBelowOf(const Object& rect, const Object& viewport);
bool isLeftOf(const Object& rect, const Object& viewport);
bool isRightOf(const Object& rect, const Object& viewport);

// Brings a part of the content to the scroll view's origin, at once.
void SnapTo(ScrollView& scroller, const Object& child);
}  // namespace RendererExtensions

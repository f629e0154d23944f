#pragma once

#include <array>
#include <vector>

#include "engine/motion/tween.hpp"
#include "engine/scene/object.hpp"
#include "framework/lists/scroll_to_object.hpp"

// Where things lie in the scene, which is flat and measured in the screen's pixels, and ways to bring them elsewhere.
namespace Helpers {
enum class BoundingMethod { Mesh, TapAreas };  // what is drawn, or what can be touched

// Around all of them; empty when there is nothing. Objects that are gone are passed over.
Rect Bounds(const std::vector<Ref<Object>>& objects, BoundingMethod boundingMethod = BoundingMethod::Mesh,
            bool includingChildren = true);
Rect Bounds(const Object& object, BoundingMethod boundingMethod = BoundingMethod::Mesh, bool includingChildren = true);
Rect InverseTransformBounds(const Object& transform, const Rect& worldBounds);  // in the object's own measures
std::array<Vec2, 4> Corners(const Rect& bounds);  // lower left, lower right, upper left, upper right
float getRelativeHeight(const Object& object);    // on the screen

void SetLayerRecursively(Object& object, int layer);
inline void SetParent(Object& target, Object& parent, bool worldPositionStays = true) {
    target.setParent(&parent, worldPositionStays ? Placement::KeepWorld : Placement::KeepLocal);
}

// Makes a layout of texts and pictures that have just changed fit at the end of the frame, then calls.
void UpdateLayoutGroup(Object& layoutObject, Action onUpdate = {});
Tween TweenSizeFixed(Object& object, Vec2 size, double duration);  // around its position
void ScrollToObject(Object& object, ::ScrollToObject::PlacementType placement = ::ScrollToObject::PlacementType::Center,
                    double duration = 1, Action onScrollComplete = {});
}  // namespace Helpers

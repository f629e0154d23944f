#include "framework/canvas/bring_forward.hpp"

#include "engine/ui/canvas.hpp"
#include "framework/canvas/canvas_manager.hpp"

void Helpers::bringForward(Object& object, bool enable) {
    constexpr int aboveItsLayer = 5;
    Canvas& canvas = object.get<Canvas>() ? *object.get<Canvas>() : object.add<Canvas>();
    if (!enable) return canvas.destroy();
    canvas.setOrder(CanvasManager::GetSortOrderOf(object) + aboveItsLayer);
}

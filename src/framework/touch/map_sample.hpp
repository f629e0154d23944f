#pragma once

#include <optional>

#include "engine/input/pointer_handler.hpp"
#include "framework/touch/panning.hpp"

// A window on something larger, which a finger moves: for the developer menu. With a thing of its own it moves that,
// and lets it glide on; else the camera.
class MapSample : public PointerHandler {
    REGISTERED_CLASS
public:
    MapSample() : PointerHandler(Drag, Steps::None) {}

private:
    void onDragBegin(const PointerEvent& event) override;
    void onDrag(const PointerEvent& event) override;
    void onDragEnd(const PointerEvent&) override;

    Ref<Object> _thing;
    std::optional<PanCamera> _camera;
    std::optional<PanObject> _object;
};

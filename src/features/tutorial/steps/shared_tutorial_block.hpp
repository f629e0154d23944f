#pragma once

#include "engine/input/pointer_handler.hpp"
#include "framework/canvas/canvas_manager.hpp"

namespace Zolvane::Tutorial {
// Lies over the whole screen and swallows what the player's fingers do, except what is meant for one target. Its
// picture is clear, unless a step dims the screen with it.
class SharedTutorialBlock : public PointerHandler {
    REGISTERED_CLASS
public:
    using Message = void (PointerHandler::*)(const PointerEvent&);  // &PointerHandler::onClick …

    static SharedTutorialBlock& Make(CanvasManager::Layer layer, const Text& path = {});

    SharedTutorialBlock() : PointerHandler(Press | Drag | Wheel) {}
    void make(CanvasManager::Layer layer);  // moves it there
    void setTarget(Object* target) { _target = target; }
    void disableImage();                                         // it then neither shows nor blocks
    void passAlong(Message message, const PointerEvent& event);  // to all that lies under the finger

    bool allowClick = true;
    bool allowDown = false;           // the target also hears of presses and drags
    bool allowClickAnywhere = false;  // any tap counts as one on the target

    Event<> OnBlockHit, OnBlockMiss;

    PointerHandler* dragged(const PointerEvent&) override { return nullptr; }
    void onPress(const PointerEvent& event) override;
    void onRelease(const PointerEvent& event) override;
    void onClick(const PointerEvent& event) override;
    void onDrag(const PointerEvent& event) override;

private:
    bool overTarget(const PointerEvent& event) const;

    Ref<Object> _target;
    Ref<Object> _pressed;  // is let go of, wherever the finger is by then
};
}  // namespace Zolvane::Tutorial

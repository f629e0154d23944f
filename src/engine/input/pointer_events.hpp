#pragma once

#include "engine/input/pointer_handler.hpp"

// Tells whoever asks what a finger does to its object. It hears what a button or another handler beside it is told,
// and where nobody else wants a drag or the wheel it takes them itself: hand them on to the list around it with
// `list.onDrag(event)`. It wants nothing that nobody has asked for.
class PointerEvents : public PointerHandler {
    REGISTERED_CLASS
public:
    enum class Kind : uint8_t { Press, Release, Click, DragBegin, Drag, DragEnd, Wheel };

    PointerEvents() : PointerHandler(0) {}

    Event<const PointerEvent&>& on(Kind kind);
    void clear();  // of all who listen

    void onPress(const PointerEvent& event) override { tell(Kind::Press, event); }
    void onRelease(const PointerEvent& event) override { tell(Kind::Release, event); }
    void onClick(const PointerEvent& event) override { tell(Kind::Click, event); }
    void onDragBegin(const PointerEvent& event) override { tell(Kind::DragBegin, event); }
    void onDrag(const PointerEvent& event) override { tell(Kind::Drag, event); }
    void onDragEnd(const PointerEvent& event) override { tell(Kind::DragEnd, event); }
    void onWheel(const PointerEvent& event) override { tell(Kind::Wheel, event); }

private:
    void tell(Kind kind, const PointerEvent& event) { _events[static_cast<size_t>(kind)](event); }
    Event<const PointerEvent&> _events[7];
};

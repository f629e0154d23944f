#pragma once

#include "engine/scene/object.hpp"

// One finger or the mouse, as the component that it concerns is told of it.
struct PointerEvent {
    int id = 0;
    Vec2 position, start, moved;  // pixels; `start` is where it went down
    Vec2 wheel;                   // how far the wheel was turned, in notches
    bool dragged = false;         // it has moved farther than a finger trembles
    Ref<Object> target;           // the topmost thing under it
};

// Base of components that answer to fingers. A press goes to the nearest one upwards from what was touched that wants
// presses; a drag and the wheel likewise, each on its own: a button in a scroll view gets the press, the scroll view
// the drag, and once that begins the button is told that its press has ended without a click.
class PointerHandler : public Component {
    REGISTERED_CLASS
public:
    enum Wants : uint8_t { Press = 1, Drag = 2, Wheel = 4 };
    int wants() const { return _wants; }
    // Whether it answers now; while it does not, nobody else above gets the event.
    virtual bool answers() const { return true; }
    // For so many seconds it does not answer to who taps on and on, and began that on something else.
    virtual double doubts() const { return 0; }
    // Who takes a drag that begins like this: a list leaves one across its own way to the list around it. When it moves
    // nothing, a finger may slip some more and still tap.
    virtual PointerHandler* dragged(const PointerEvent&) { return this; }
    // A finger has come down in it. True where that has stopped it: then the finger does nothing else there.
    virtual bool halts() { return false; }

    virtual void onPress(const PointerEvent&) {}
    virtual void onRelease(const PointerEvent&) {}  // after each press, wherever the finger is then
    virtual void onClick(const PointerEvent&) {}    // released over it
    virtual void onDragBegin(const PointerEvent&) {}
    virtual void onDrag(const PointerEvent&) {}
    virtual void onDragEnd(const PointerEvent&) {}
    virtual void onWheel(const PointerEvent&) {}

protected:
    explicit PointerHandler(int wants = Press, Steps steps = Steps::All)
        : Component(steps), _wants(static_cast<uint8_t>(wants)) {
        play(TakesPointer);
    }
    void setWants(int wants) { _wants = static_cast<uint8_t>(wants); }

private:
    uint8_t _wants;
};

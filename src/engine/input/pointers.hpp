#pragma once

#include <vector>

#include "engine/input/input.hpp"
#include "engine/input/quick_taps.hpp"

// Brings what the fingers do to the components that they touch.
class Pointers {
public:
    static Pointers& current();

    // By the frame loop, after Input has taken over what is new.
    void dispatch();

    // What lies under a point, the topmost first.
    static std::vector<Object*> objectsAt(Vec2 worldPoint);
    // The nearest that wants this, upwards from the object.
    static PointerHandler* handlerOf(Object* object, PointerHandler::Wants wants);
    // What a finger that comes down there means to press, whether it answers now or not.
    static PointerHandler* meantToPress(int touch, Vec2 point);
    // Whether the object is the topmost there, or as far beside as a finger trembles.
    static bool isNear(const Object& object, Vec2 point);

    bool over(int touch) const;  // whether this finger went down on anything
    void cancelAll();            // every press ends without a click: a dialog came up, the game was paused

private:
    struct Finger {
        PointerEvent event;
        QuickTaps::Tap tap;
        Ref<PointerHandler> press, drag;
        Vec2 pressedAt;         // on the target
        bool dragging = false;  // one finger at a time drags a thing: the one that came last
    };
    static Object* meantBy(int touch, Vec2 point);
    void begin(const Touch& touch);
    void move(Finger& finger, const Touch& touch);
    bool beginDrag(Finger& finger);
    void lift(int id, bool cancelled);
    void end(Finger& finger, bool cancelled);
    void letGo(Finger& finger);
    PointerHandler* movingAround(Object& touched);

    std::vector<Finger> _fingers;  // as they came down
    QuickTaps _quickTaps;
    bool _listening = false;
};

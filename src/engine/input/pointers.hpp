#pragma once

#include <vector>

#include "engine/input/input.hpp"
#include "engine/input/pointer_handler.hpp"

// Brings what the fingers do to the components that they touch.
class Pointers {
public:
    static constexpr double pause = 0.7;  // seconds after which a tap at the same place is a new thought

    static Pointers& current();

    // By the frame loop, after Input has taken over what is new.
    void dispatch();

    // What lies under a point, the topmost first.
    static std::vector<Object*> objectsAt(Vec2 worldPoint);
    // The nearest that wants this, upwards from the object.
    static PointerHandler* handlerOf(Object* object, PointerHandler::Wants wants);

    bool over(int touch) const;  // whether this finger went down on anything
    void cancelAll();            // every press ends without a click: a dialog came up, the game was paused

private:
    static constexpr double longAgo = -1000;

    struct Finger {
        PointerEvent event;
        Ref<PointerHandler> on;  // what it came down on, also when that hears nothing of it
        Ref<PointerHandler> press, drag;
        Vec2 pressedAt;            // on the target
        bool dragging = false;     // one finger at a time drags a thing: the one that came last
        bool answered = false;     // what it has met
        double strayed = longAgo;  // when its quick series of taps came here from something else
    };
    struct Tap {
        Ref<PointerHandler> on;
        Vec2 position;
        double time = longAgo, strayed = longAgo;
        bool answered = false;
        bool anywhere = false;  // a click on what fills the screen
    };
    static Object* meantBy(int touch, Vec2 point);
    void begin(const Touch& touch);
    void move(Finger& finger, const Touch& touch);
    bool beginDrag(Finger& finger);
    void lift(int id, bool cancelled);
    void end(Finger& finger, bool cancelled);
    void letGo(Finger& finger);
    PointerHandler* movingAround(Object& touched);
    static bool follows(const Tap& last, Vec2 tap, double seconds);  // at the same place, within so long
    bool comesTooLate(const Finger& finger) const;
    double strayed(const Finger& finger) const;

    std::vector<Finger> _fingers;  // as they came down
    Tap _lastTap, _lastClick;
    bool _listening = false;
};

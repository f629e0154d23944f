#pragma once

#include <vector>

#include "engine/input/input.hpp"
#include "engine/input/pointer_handler.hpp"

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

    bool over(int touch) const;  // whether this finger went down on anything
    void cancelAll();            // every press ends without a click: a dialog came up, the game was paused

    float trembling = 12;  // pixels that a finger may move and still click

private:
    struct Finger {
        PointerEvent event;
        Ref<PointerHandler> press, drag;
        Vec2 pressedAt;  // where its object was
        bool dragging = false;
    };
    void begin(const Touch& touch);
    void move(Finger& finger, const Touch& touch);
    void end(Finger& finger, bool cancelled);
    void letGo(Finger& finger);
    bool comesTooLate(Vec2 tap) const;

    std::vector<Finger> _fingers;
    struct {
        Ref<PointerHandler> on;
        Vec2 position;
        double time = 0;
    } _lastClick;
    bool _listening = false;
};

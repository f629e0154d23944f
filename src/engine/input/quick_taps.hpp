#pragma once

#include "engine/input/pointer_handler.hpp"

// Knows what a player means who taps on and on at one place. What his first tap has brought up there, or has uncovered,
// gets none of those that follow at once; and what nobody should meet by accident (`PointerHandler::doubts`) answers
// only when he has begun on it, or insists.
class QuickTaps {
public:
    static constexpr double pause = 0.7;  // seconds after which a tap at the same place is a new thought
    static constexpr double longAgo = -1000;

    struct Tap {
        int finger = 0;
        Vec2 position;
        Ref<PointerHandler> on;    // what it came down on, also when that hears nothing of it
        bool answered = false;     // what it has met
        double strayed = longAgo;  // when its quick series came here from something else
        double time = longAgo;     // when the finger was lifted
        bool anywhere = false;     // a click on what fills the screen
    };

    // For a finger that has come down: whether nothing there shall hear of it …
    bool comesTooLate(const Tap& tap) const;
    // … and when its series has strayed.
    double strayed(const Tap& tap) const;

    void lifted(const Tap& tap) { _lastTap = tap; }
    void clicked(const Tap& tap);

private:
    static bool follows(const Tap& last, Vec2 tap, double seconds);  // at the same place, within so long

    Tap _lastTap, _lastClick;
};

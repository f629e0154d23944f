#pragma once

#include "engine/scene/object.hpp"

// The nib that hangs over the wheel's pegs. Each peg that passes pushes it aside, until it slips off and swings back
// with a click; when the wheel turns fast it only trembles.
class WheelPointer : public Component {
    REGISTERED_CLASS
public:
    void follow(Object& disc);

private:
    void onFrame() override;
    float swing(float angle);
    void click();

    // Authored, in degrees.
    float _pegs = 30;   // from one to the next; the first stands half of that beside a disc at rest
    float _touch = 3;   // how far before the middle a peg meets it
    float _reach = 8;   // how far a peg pushes it along
    float _swing = 24;  // how far it turns before it slips off

    Ref<Object> _disc;
    float _lastTurn = 0;
    float _speed = 0;  // of its own swing, in degrees a second
    double _silentUntil = 0;
};

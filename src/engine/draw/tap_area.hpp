#pragma once

#include "engine/draw/graphic.hpp"

// Shows nothing and takes taps in its object's rectangle: for buttons larger than their picture, and to keep taps from
// what lies behind.
class TapArea : public Graphic {
    REGISTERED_CLASS
protected:
    void draw(Painter&) override {}
};

#pragma once

#include "engine/layout/layout.hpp"

// Where its parent is taller than it was drawn for, as on a tablet, the object grows into that room. Across it keeps to
// its place, and so shows fewer things, and larger ones.
class GrowOnTallScreens : public LayoutControl {
    REGISTERED_CLASS
protected:
    LayoutWish measure(Axis) override { return {}; }
    void arrange(Axis axis) override;

private:
    float _drawnFor = 852;  // the parent's height at which it has its own size
    float _ownScale = 1, _greatestScale = 1.4f;
    float _beside = 0;  // what it leaves free of its parent's width
    float _height = 100;
};

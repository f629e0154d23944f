#pragma once

#include "engine/draw/graphic.hpp"

// Shows all that was drawn before it blurred, within its object's rectangle; its opacity fades from sharp to blurred.
// Where it covers the screen, what lies behind is only drawn small, which costs less than no blur at all. So a veil
// belongs before it.
class BlurBehind : public Graphic {
    REGISTERED_CLASS
public:
    BlurBehind() { setTakesTaps(false); }

protected:
    void draw(Painter& painter) override;
};

#pragma once

#include "engine/draw/graphic.hpp"

// Shows all that was drawn before it blurred, on the whole screen; its opacity says how much. What lies behind is then
// only drawn small, which costs less than no blur at all. So a veil belongs before it.
class BlurBehind : public Graphic {
    REGISTERED_CLASS
public:
    BlurBehind() { setTakesTaps(false); }

protected:
    void draw(Painter& painter) override;
};

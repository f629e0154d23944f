#pragma once

#include "engine/scene/object.hpp"

// Wanders all over the screen, one second after another.
class DOMoveAround : public Component {
    REGISTERED_CLASS
protected:
    void onStarted() override { move(); }

private:
    void move();
    float nextX = 0, nextY = 0;
};

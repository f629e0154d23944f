#pragma once

#include "base/life/event.hpp"

class Renderer;

// Runs the game frame by frame, each in the same order: a requested scene, input and what backends brought, start
// steps, frame steps, tweens, destruction, layout, drawing, end-of-frame calls. Tests run it as fast as they can.
class FrameLoop {
public:
    static FrameLoop& current();

    void step();
    void steps(int count);

    // Everything stands where it will be drawn.
    Event<> onDraw;

    // Whoever runs the frames in real time runs no more than these, whatever the screen could show.
    int framesPerSecond = 60;

    void quit() { _quitting = true; }
    bool quitting() const { return _quitting; }

private:
    bool _quitting = false;
};

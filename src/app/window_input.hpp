#pragma once

// Takes what the window system has to say, once a frame: fingers, mouse and keys go to Input, the rest to whom it
// concerns.
class WindowInput {
public:
    WindowInput();
    void poll();

private:
    bool _mouseDown = false;
};

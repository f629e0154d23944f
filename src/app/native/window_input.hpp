#pragma once

#include <SDL_events.h>

// Takes what the window system has to say, once a frame: fingers, mouse and keys go to Input, the rest to whom it
// concerns.
class WindowInput {
public:
    WindowInput();
    // While the window is minimised the game is paused as on a phone, and this waits.
    void poll();

private:
    void takeEvents();
    void takeEvent(const SDL_Event& event);
    void mousePressed(const SDL_MouseButtonEvent& button);
    void mouseMoved(const SDL_MouseMotionEvent& motion);
    void loseMouse();
    void windowChanged(int how);
    void rest(bool rests);

    bool _rests = false;
    bool _mouseDown = false;
};

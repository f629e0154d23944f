#pragma once

struct SDL_Window;

// What a desktop knows about its user, and expects of a program.

// Into the platform profile: the first of the user's languages that is known, with its region.
void readSystemLanguage();
void setWindowIcon(SDL_Window& window);

// Keeps frames from following each other faster than they should, also where nobody waits for the screen.
class FramePace {
public:
    void wait(int framesPerSecond);

private:
    double _due = 0;  // milliseconds
};

#pragma once

#include <string>

#include "base/life/event.hpp"

// What the platform tells the game about itself.
struct AppEvents {
    static AppEvents& current();
    void quit();  // a game that is closed goes into the background first: what is kept there is kept here too

    Event<bool> onPause;  // true: into the background
    Event<bool> onFocus;
    Event<> onQuit;                    // the last chance to write something down
    Event<const std::string&> onLink;  // an address was opened with the game
};

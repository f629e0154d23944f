#pragma once

#include <string>

#include "base/life/event.hpp"

// What the platform tells the game about itself.
struct AppEvents {
    static AppEvents& current();

    Event<bool> onPause;  // true: into the background
    Event<bool> onFocus;
    Event<> onQuit;                    // the last chance to write something down
    Event<const std::string&> onLink;  // an address was opened with the game
};

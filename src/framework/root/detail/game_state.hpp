#pragma once

#include "framework/root/game.hpp"

// What the root hands on to the next one when a switch of screens loads the scene anew.
struct GameState {
    static GameState& current();

    std::function<void(Action ready)> bootStrap;
    int roots = 0;  // made so far

    // The switch that is under way, or was last.
    bool switching = false;  // asked for, the scene not yet loaded
    Text from, to;
    Action andThen;
    std::shared_ptr<IContextData> data;
    double loadStart = -1;  // real time; below 0 while none is measured
    Game::ContextLoadInfo lastLoad;
};

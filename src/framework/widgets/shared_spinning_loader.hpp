#pragma once

#include "engine/scene/component.hpp"

// Shows that the game is busy; how it moves is its template's. It lives until its owner destroys it.
class SharedSpinningLoader : public Component {
    REGISTERED_CLASS
public:
    SharedSpinningLoader() : Component(Steps::None) {}
    static SharedSpinningLoader* Make();
};

#pragma once

#include "engine/scene/object.hpp"

// Stands in the scene through all switches of screens, for routines that outlive a screen. It also begins each frame
// with the calls that Game::WaitOneFrame has put off.
class RoutineRunner : public Component {
    REGISTERED_CLASS
public:
    // The one runner, made anew if somebody has destroyed it.
    static RoutineRunner& Make();

private:
    void onFrame() override;
};

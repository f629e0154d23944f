#pragma once

#include "base/life/world.hpp"
#include "engine/scene/component.hpp"

// Turns what the platform reports into events for the whole game: the back key, and going into the background and
// coming back. Stands in the scene beside the mediator, which hands the back key on.
class InputManager : public Component {
    REGISTERED_CLASS
public:
    // The back key went down; a desktop's escape key does the same. Never on devices that have no such key.
    static inline const PerWorld<Event<>> InputEscapeEvent;
    // Paused or resumed while the game had not the focus, and the focus lost or won while it was paused: a system
    // dialog that only takes the focus raises neither.
    static inline const PerWorld<Event<>> InputApplicationPause;
    static inline const PerWorld<Event<>> InputApplicationFocus;

private:
    void onCreated() override;
    void onFrame() override;
};

#pragma once

#include "engine/scene/component.hpp"

// Tells the server, at most once an hour, that the player is about to run out of something to do.
class ContentAlarms : public Component {
    REGISTERED_CLASS
private:
    void onStarted() override;
};

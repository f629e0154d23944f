#pragma once

#include "engine/scene/component.hpp"

// Watches the next goal of the table "player_milestones", and only that one. When the player has reached it the
// services that look for new players hear of it, and the server counts it, which brings the one after it. The first
// screen with one begins; from then on it needs no screen.
class PlayerMilestonesSync : public Component {
    REGISTERED_CLASS
    void onStarted() override;
};

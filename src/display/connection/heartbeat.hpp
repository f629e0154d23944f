#pragma once

#include "engine/scene/component.hpp"
#include "engine/template/binding.hpp"

// Tells the server every so often that the player is still there, while its screen is open. The setting 59 says how
// many seconds lie between two of these, or 0 for none.
class Heartbeat : public Component {
    REGISTERED_CLASS
private:
    void onStarted() override;
    void tick();

    Bindings _syncCB;  // after every answer
};

#pragma once

#include "engine/scene/component.hpp"

class Puppet;

// The bird at the foot of the room, who calls the balls: its beak moves with each of them, and it cheers the player's
// bingos and power-ups.
class RoomMascot : public Component {
    REGISTERED_CLASS
private:
    void onStarted() override;
    void act(const Text& clip);

    Ref<Puppet> _puppet;
    Text _call = "talk", _powerUp = "excite", _bingo = "cheer";  // its clips
};

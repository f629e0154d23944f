#pragma once

#include "engine/scene/component.hpp"

class Animator;

// What lies behind a lobby. The plain one stands still; a season's may have something to play.
class LobbyBackground : public Component {
    REGISTERED_CLASS
public:
    virtual void playLobbyAnim() {}

protected:
    Ref<Animator> _anim;
};

#pragma once

#include "engine/scene/component.hpp"

class Animator;

// What lies behind a lobby. The plain one stands still; a season's may have something to play.
class LobbyBackground : public Component {
    REGISTERED_CLASS
public:
    virtual void make() {}  // takes its place on the screen
    virtual void playLobbyAnim() {}

protected:
    Ref<Animator> _anim;
};

// The lobby in winter: snow falls behind the books, so that no flake lies on a text.
class SharedWinterLobbyBackground : public LobbyBackground {
    REGISTERED_CLASS
public:
    static SharedWinterLobbyBackground* Make();
    void make() override;
};

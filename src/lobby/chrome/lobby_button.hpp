#pragma once

#include "engine/motion/tween.hpp"
#include "framework/lists/mono_chicklet.hpp"

class PointerEvents;

// An item in one of the lobby's lists whose icon shrinks under the finger and springs back.
class LobbyButton : public MonoChicklet {
    REGISTERED_CLASS
public:
    void setTriggers();  // from now on it follows the finger
    void scaleButtonDown();
    void scaleButtonUp();

private:
    void onStarted() override;

    // Authored.
    Ref<PointerEvents> _eventTrigger;
    Ref<Object> _icon;
    bool _setup = false;  // it sets its triggers as it starts

    bool _isDown = false;
    Tween _motion;
};

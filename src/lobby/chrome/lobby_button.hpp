#pragma once

#include "engine/motion/tween.hpp"
#include "framework/lists/mono_chicklet.hpp"

// An item in one of the lobby's lists whose icon shrinks under the finger and springs back. Its button tells it of the
// finger: "AnimButton": {"_pointerDown": "scaleButtonDown", "_pointerUp": "scaleButtonUp"}.
class LobbyButton : public MonoChicklet {
    REGISTERED_CLASS
public:
    void scaleButtonDown();
    void scaleButtonUp();

private:
    Ref<Object> _icon;
    bool _isDown = false;
    Tween _motion;
};

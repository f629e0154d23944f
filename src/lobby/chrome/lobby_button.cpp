#include "lobby/chrome/lobby_button.hpp"

#include "engine/motion/move.hpp"

const ClassInfo LobbyButton::info("LobbyButton", &MonoChicklet::info, makes<LobbyButton>(),
                                  {field("_icon", &LobbyButton::_icon)},
                                  {method("scaleButtonDown", &LobbyButton::scaleButtonDown),
                                   method("scaleButtonUp", &LobbyButton::scaleButtonUp)});

void LobbyButton::scaleButtonDown() {
    if (std::exchange(_isDown, true)) return;
    _motion.kill();
    _motion = tween::scaleTo(_icon, 0.55f, 0.5);
}

void LobbyButton::scaleButtonUp() {
    if (!std::exchange(_isDown, false)) return;
    _motion.kill();
    _motion = tween::scaleTo(_icon, 1, 1).ease(Ease::OutElastic);
}

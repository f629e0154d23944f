#include "lobby/chrome/lobby_button.hpp"

#include "engine/input/pointer_events.hpp"
#include "engine/motion/move.hpp"
#include "engine/ui/button.hpp"

const ClassInfo LobbyButton::info("LobbyButton", &MonoChicklet::info, makes<LobbyButton>(),
                                  {field("_eventTrigger", &LobbyButton::_eventTrigger),
                                   field("_icon", &LobbyButton::_icon), field("_setup", &LobbyButton::_setup)},
                                  {method("setTriggers", &LobbyButton::setTriggers),
                                   method("scaleButtonDown", &LobbyButton::scaleButtonDown),
                                   method("scaleButtonUp", &LobbyButton::scaleButtonUp)});

void LobbyButton::onStarted() {
    MonoChicklet::onStarted();
    if (_setup) setTriggers();
}

void LobbyButton::setTriggers() {
    _eventTrigger->on(PointerEvents::Kind::Press).add(this, [this](const PointerEvent&) {
        auto* button = object().get<Button>();
        if (!button || button->answers()) scaleButtonDown();
    });
    _eventTrigger->on(PointerEvents::Kind::Release).add(this, [this](const PointerEvent&) { scaleButtonUp(); });
}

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

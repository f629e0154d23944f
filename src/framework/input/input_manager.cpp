#include "framework/input/input_manager.hpp"

#include "engine/input/input.hpp"
#include "engine/platform/profile.hpp"
#include "engine/run/app_events.hpp"

const ClassInfo InputManager::info("InputManager", &Component::info, makes<InputManager>());

namespace {
bool hasBackKey() {
    const PlatformProfile& profile = PlatformProfile::current();
    return profile.backKey || profile.system == PlatformProfile::System::Desktop;
}
}  // namespace

void InputManager::onCreated() {
    AppEvents::current().onFocus.add(this, [this](bool focus) {
        _focus = focus;
        if (_pause) (*InputApplicationFocus)();
    });
    AppEvents::current().onPause.add(this, [this](bool pause) {
        _pause = pause;
        if (!_focus) (*InputApplicationPause)();
    });
}

void InputManager::onFrame() {
    if (Input::current().pressed(Key::Back) && hasBackKey()) (*InputEscapeEvent)();
}

#include "framework/input/input_manager.hpp"

#include "engine/input/input.hpp"
#include "engine/platform/profile.hpp"
#include "engine/run/app_events.hpp"

const ClassInfo InputManager::info("InputManager", &Component::info, makes<InputManager>());

namespace {
// As last reported; screens come and go meanwhile.
struct Reported {
    bool focus = false, pause = false;
};
const PerWorld<Reported> reported;

bool hasBackKey() {
    const PlatformProfile& profile = PlatformProfile::current();
    return profile.backKey || profile.system == PlatformProfile::System::Desktop;
}
}  // namespace

void InputManager::onCreated() {
    AppEvents::current().onFocus.add(this, [](bool focus) {
        reported->focus = focus;
        if (reported->pause) (*InputApplicationFocus)();
    });
    AppEvents::current().onPause.add(this, [](bool pause) {
        reported->pause = pause;
        if (!reported->focus) (*InputApplicationPause)();
    });
}

void InputManager::onFrame() {
    if (Input::current().pressed(Key::Back) && hasBackKey()) (*InputEscapeEvent)();
}

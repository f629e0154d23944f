#include "framework/input/event_mediator.hpp"

#include "base/life/callback.hpp"
#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "engine/input/input.hpp"
#include "engine/platform/profile.hpp"
#include "engine/scene/scene.hpp"
#include "framework/input/back_receiver.hpp"

const ClassInfo EventMediator::info("EventMediator", &Component::info, makes<EventMediator>());

namespace {
struct State {
    int suspended = 0;
    std::function<std::vector<Object*>()> layers;
};
PerWorld<State> state;

bool hasBackKey() {
    const PlatformProfile& profile = PlatformProfile::current();
    return profile.backKey || profile.system == PlatformProfile::System::Desktop;
}
}  // namespace

Action EventMediator::EscapeEventPause() {
    ++state->suspended;
    return once(EscapeEventResume);
}

void EventMediator::EscapeEventResume() {
    if (state->suspended > 0)
        --state->suspended;
    else
        Log::error("EventMediator Escape Pause is less that 0. This should never happen");
}

void EventMediator::setLayers(std::function<std::vector<Object*>()> layers) {
    state->layers = std::move(layers);
}

void EventMediator::onFrame() {
    if (!Input::current().pressed(Key::Back) || !hasBackKey() || state->suspended > 0) return;
    for (Object* layer : state->layers ? state->layers() : std::vector<Object*>{&Scene::current().root()}) {
        if (!layer || !layer->active()) continue;
        auto receivers = layer->getAllBelow<IBackReceiver>();
        if (!receivers.empty()) return receivers.back()->processBackInput();
    }
}

#include "framework/input/event_mediator.hpp"

#include <optional>

#include "base/life/callback.hpp"
#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "engine/scene/scene.hpp"
#include "framework/input/back_receiver.hpp"
#include "framework/input/input_manager.hpp"

const ClassInfo EventMediator::info("EventMediator", &Component::info, makes<EventMediator>());

namespace {
struct State {
    int suspended = 0;
    std::optional<double> lastTaken;
    std::function<std::vector<Object*>()> layers;
};
PerWorld<State> state;

IBackReceiver* uppermostReceiver() {
    for (Object* layer : state->layers ? state->layers() : std::vector<Object*>{&Scene::current().root()}) {
        if (!layer || !layer->active()) continue;
        auto receivers = layer->getAllBelow<IBackReceiver>();
        std::erase_if(receivers, [](IBackReceiver* receiver) { return !receiver->takesBackKey(); });
        if (!receivers.empty()) return receivers.back();
    }
    return nullptr;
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

bool EventMediator::EscapeEventPaused() {
    return state->suspended > 0;
}

void EventMediator::setLayers(std::function<std::vector<Object*>()> layers) {
    state->layers = std::move(layers);
}

void EventMediator::onCreated() {
    InputManager::InputEscapeEvent->add(this, &EventMediator::escape);
}

bool EventMediator::takesEscape() {
    return EscapeEventPaused() || uppermostReceiver() || justTaken();
}

// Some dialogs are gone at once.
bool EventMediator::justTaken() {
    constexpr double quick = 1;
    return state->lastTaken && Clock::current().gameTime() - *state->lastTaken < quick;
}

void EventMediator::escape() {
    if (EscapeEventPaused()) return;
    IBackReceiver* receiver = uppermostReceiver();
    if (!receiver) return;
    state->lastTaken = Clock::current().gameTime();
    receiver->processBackInput();
}

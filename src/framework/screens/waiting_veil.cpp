#include "framework/screens/waiting_veil.hpp"

#include "common/templates/templates.hpp"
#include "engine/motion/fade.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/input/event_mediator.hpp"

namespace {
PerWorld<int> veils;
}  // namespace

const ClassInfo WaitingVeil::info("WaitingVeil", &Component::info, makes<WaitingVeil>());

Action WaitingVeil::cover(Object* only, const Text& look) {
    Ref<Object> veil = Helpers::CreateSceneObject(look, only);
    if (!veil) return [] {};
    if (!only) TransformExtensions::SetCanvasLayer(*veil, CanvasManager::Layer::Modal);
    tween::fadeTo(*veil, 1, 0.3).delay(0.5);
    return [veil] {
        if (veil) veil->destroy();
    };
}

bool WaitingVeil::isUp() {
    return *veils > 0;
}

void WaitingVeil::onCreated() {
    ++*veils;
    _resumeBackKey = EventMediator::EscapeEventPause();
}

void WaitingVeil::onDestroyed() {
    --*veils;
    _resumeBackKey();
}

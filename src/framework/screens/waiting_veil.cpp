#include "framework/screens/waiting_veil.hpp"

#include "base/time/clock.hpp"
#include "common/templates/templates.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/input/event_mediator.hpp"

namespace {
PerWorld<int> veils;

struct Lifted {
    double when = -1;
    float alpha = 0;
};
PerWorld<Lifted> lastVeil;
}  // namespace

const ClassInfo WaitingVeil::info("WaitingVeil", &Component::info, makes<WaitingVeil>());

Action WaitingVeil::cover(Object* only, const Text& look) {
    Ref<Object> veil = Helpers::CreateSceneObject(look, only);
    if (!veil) return [] {};
    if (!only) TransformExtensions::SetCanvasLayer(*veil, CanvasManager::Layer::Modal);
    // One answer may lead to the next question: then it stays as dark as it is.
    float before = lastVeil->when == Clock::current().gameTime() ? lastVeil->alpha : 0;
    veil->get<CanvasGroup>()->setAlpha(before);
    tween::fadeTo(*veil, 1, 0.3).delay(before > 0 ? 0 : 0.5);
    return [veil] {
        if (!veil) return;
        *lastVeil = {Clock::current().gameTime(), veil->get<CanvasGroup>()->alpha()};
        veil->destroy();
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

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
    Ref<Object> veil;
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
    if (before > 0 && lastVeil->veil) lastVeil->veil->destroy();
    veil->get<CanvasGroup>()->setAlpha(before);
    tween::fadeTo(*veil, 1, 0.3).delay(before > 0 ? 0 : 0.5);
    return [veil] {
        if (auto* waiting = veil ? veil->get<WaitingVeil>() : nullptr) waiting->lift();
    };
}

// Nobody waits any more. Where a dialog follows, its dusk comes as this one goes.
void WaitingVeil::lift() {
    *lastVeil = {&object(), Clock::current().gameTime(), object().get<CanvasGroup>()->alpha()};
    if (lastVeil->alpha == 0) return object().destroy();
    tween::fadeAway(object(), 0.3);
    destroy();
}

// Else the screen would light up between the two.
void WaitingVeil::goBehindCurtain(double seconds) {
    if (lastVeil->when == Clock::current().gameTime() && lastVeil->veil)
        tween::fadeAway(*lastVeil->veil, 0.3).delay(seconds);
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

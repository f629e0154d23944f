#include "framework/screens/waiting_veil.hpp"

#include "base/time/clock.hpp"
#include "common/templates/templates.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/tweens.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/input/event_mediator.hpp"

namespace {
PerWorld<int> veils;

struct Lifted {
    double when = -1;
    float alpha = 0;
    Ref<Object> veil;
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
        if (veil) veil->get<WaitingVeil>()->lift();
    };
}

// From then on it is only a shade that goes: the screen does not jump from dark to bright.
void WaitingVeil::lift() {
    if (!endWait()) return;
    auto& group = *object().get<CanvasGroup>();
    *lastVeil = {Clock::current().gameTime(), group.alpha(), &object()};
    if (group.alpha() <= 0) return object().destroy();
    group.setTakesTaps(false);
    Tweens::current().kill(&group);
    tween::fadeTo(group, 0, 0.3).onComplete([this] { object().destroy(); });
}

bool WaitingVeil::isUp() {
    return *veils > 0;
}

void WaitingVeil::onCreated() {
    ++*veils;
    _resumeBackKey = EventMediator::EscapeEventPause();
}

void WaitingVeil::onDestroyed() {
    endWait();
}

bool WaitingVeil::endWait() {
    if (!std::exchange(_waits, false)) return false;
    --*veils;
    _resumeBackKey();
    return true;
}

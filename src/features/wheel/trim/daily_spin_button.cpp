/*
 * Moves the hub between a breathing and a still state. interactable is the gate: press and release
 * change the state only while it is open, so a finger on a busy wheel has no effect.
 */
#include "features/wheel/trim/daily_spin_button.hpp"

#include "engine/input/pointer_events.hpp"
#include "engine/motion/move.hpp"
#include "engine/ui/button.hpp"

const ClassInfo DailySpinButton::info("DailySpinButton", &MonoStateMachine::info, makes<DailySpinButton>(),
                                      {field("_button", &DailySpinButton::_button)});

// It breathes, so that one sees what to do.
class DailySpinButton::StateHigh : public MonoState {
    void enter() override {
        if (Object* hub = activeStateObject())
            _breath = tween::scaleTo(hub, 1.03f, 1.2).from(Vec2{1, 1}).ease(Ease::InOutSine).loops(-1, Loop::Yoyo);
    }
    // The breath loops without end, so it has to be stopped here.
    void exit() override { _breath.kill(); }
    Tween _breath;
};
class DailySpinButton::StateLow : public MonoState {};

void DailySpinButton::onCreated() {
    MonoStateMachine::onCreated();
    // _interactive starts as true, so this call counts as a change and enters StateLow; from false
    // it would return early and set no state.
    interactable(false);
    auto* finger = _button->object().get<PointerEvents>();
    if (!finger) return;
    finger->on(PointerEvents::Kind::Press).add(this, [this](const PointerEvent&) {
        if (_interactive) toState<StateLow>();
    });
    finger->on(PointerEvents::Kind::Release).add(this, [this](const PointerEvent&) {
        if (_interactive) toState<StateHigh>();
    });
}

void DailySpinButton::interactable(bool set) {
    if (std::exchange(_interactive, set) == set) return;
    _button->setInteractable(set);
    set ? void(toState<StateHigh>()) : void(toState<StateLow>());
}

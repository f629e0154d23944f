#include "features/wheel/trim/daily_spin_button.hpp"

#include "engine/input/pointer_events.hpp"
#include "engine/ui/button.hpp"

const ClassInfo DailySpinButton::info("DailySpinButton", &MonoStateMachine::info, makes<DailySpinButton>(),
                                      {field("_button", &DailySpinButton::_button)});

class DailySpinButton::StateHigh : public MonoState {};
class DailySpinButton::StateLow : public MonoState {};

void DailySpinButton::onCreated() {
    MonoStateMachine::onCreated();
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

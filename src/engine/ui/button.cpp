#include "engine/ui/button.hpp"

#include "base/life/world.hpp"
#include "engine/motion/move.hpp"

const ClassInfo Button::info("Button", &Selectable::info, makes<Button>(),
                             {field("_tap", &Button::_tap), field("_spends", &Button::_spends),
                              field("_goesOn", &Button::_goesOn)},
                             {method("tap", &Button::tap)});
const ClassInfo Toggle::info("Toggle", &Selectable::info, makes<Toggle>(),
                             {field("_on", &Toggle::_on), field("_whenOn", &Toggle::_whenOn),
                              field("_whenOff", &Toggle::_whenOff), field("_knob", &Toggle::_knob),
                              field("_knobWay", &Toggle::_knobWay), field("_changed", &Toggle::_changed),
                              field("_spends", &Toggle::_spends)});

namespace {
PerWorld<Event<Button&>> anyTap;
}

Event<Button&>& Button::onAnyTap() {
    return *anyTap;
}

void Button::tap() {
    if (!running() || !answers()) return;
    Ref<Button> self(this);
    onAnyTap()(*this);
    if (self) call(_tap);
    if (self) onTap();
}

void Toggle::onEnabled() {
    Selectable::onEnabled();
    if (_knob && !std::exchange(_placed, true)) _knobOff = _knob->anchoredPosition().x;
    showState(true);
}

void Toggle::setOn(bool on, Notice notice) {
    if (_on == on) return;
    _on = on;
    if (running()) showState(false);
    if (notice == Notice::Silent) return;
    Ref<Toggle> self(this);
    call(_changed);
    if (self) onChange(on);
}

void Toggle::showState(bool instantly) {
    if (_whenOn) _whenOn->setActive(_on);
    if (_whenOff) _whenOff->setActive(!_on);
    if (!_knob) return;
    float x = _knobOff + (_on ? _knobWay : 0);
    if (instantly)
        _knob->setAnchoredPosition({x, _knob->anchoredPosition().y});
    else
        tween::moveXTo(_knob, x, 0.16).ease(Ease::OutBack, 1.2);
}

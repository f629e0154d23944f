#pragma once

#include "engine/template/binding.hpp"
#include "engine/ui/selectable.hpp"

// Something to tap. A template says what the tap calls; code may listen as well.
class Button : public Selectable {
    REGISTERED_CLASS
public:
    Event<> onTap;
    static Event<Button&>& onAnyTap();  // for sounds and for whoever watches the player

    void tap();  // as if it were tapped, when it answers
    const Bindings& bindings() const { return _tap; }
    bool hasTap() const { return !_tap.empty() || !onTap.empty(); }

    void setSpends(bool spends) { _spends = spends; }
    double doubts() const override { return _spends ? 3 : _goesOn ? 1 : 0; }
    void onClick(const PointerEvent&) override { tap(); }

private:
    Bindings _tap;
    bool _spends = false;
    bool _goesOn = false;  // what he is in a hurry for, once he has seen what there is
};

// Something that is on or off. What shows the one or the other appears and vanishes, a knob slides across.
class Toggle : public Selectable {
    REGISTERED_CLASS
public:
    enum class Notice { Tell, Silent };

    Event<bool> onChange;
    bool on() const { return _on; }
    void setOn(bool on, Notice notice = Notice::Tell);
    double doubts() const override { return _spends ? 3 : 0; }
    void onClick(const PointerEvent&) override { setOn(!_on); }

private:
    void onEnabled() override;
    void showState(bool instantly);

    bool _on = false, _spends = false;
    Ref<Object> _whenOn, _whenOff;  // shown in that state only
    Ref<Object> _knob;
    float _knobWay = 0;  // from its place when off to that when on
    Bindings _changed;
    float _knobOff = 0;
    bool _placed = false;
};

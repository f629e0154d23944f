#pragma once

#include "engine/ui/selectable.hpp"

// A value between two ends, shown by a bar that fills and a handle that can be dragged.
class Slider : public Selectable {
    REGISTERED_CLASS
public:
    Slider() : Selectable(Press | Drag, false) {}

    Event<float> onChange;
    float value() const { return _value; }
    void setValue(float value);  // kept between the ends
    float share() const { return _most > _least ? (_value - _least) / (_most - _least) : 0; }

    void onPress(const PointerEvent& event) override;
    void onDrag(const PointerEvent& event) override { follow(event); }

private:
    void onEnabled() override;
    void follow(const PointerEvent& event);
    void showValue();

    float _value = 0, _least = 0, _most = 1;
    bool _whole = false;
    Ref<Object> _fill;    // reaches from the left end to the value
    Ref<Object> _handle;  // hangs at the value
};

#include "engine/ui/slider.hpp"

#include <cmath>

const ClassInfo Slider::info("Slider", &Selectable::info, makes<Slider>(),
                             {field("_value", &Slider::_value), field("_least", &Slider::_least),
                              field("_most", &Slider::_most), field("_whole", &Slider::_whole),
                              field("_fill", &Slider::_fill), field("_handle", &Slider::_handle)});

void Slider::setValue(float value) {
    if (_whole) value = std::nearbyint(value);
    value = std::clamp(value, std::min(_least, _most), std::max(_least, _most));
    if (!(value == value) || value == _value) return;  // not a number stays out
    _value = value;
    showValue();
    onChange(value);
}

void Slider::onEnabled() {
    Selectable::onEnabled();
    showValue();
}

void Slider::onPress(const PointerEvent& event) {
    Selectable::onPress(event);
    follow(event);
}

void Slider::follow(const PointerEvent& event) {
    Rect rect = object().rect();
    if (rect.width <= 0) return;
    setValue(_least + (object().toLocal(event.position).x - rect.x) / rect.width * (_most - _least));
}

void Slider::showValue() {
    if (_fill) {
        _fill->setAnchors(_fill->anchorMin(), {share(), _fill->anchorMax().y});
        _fill->setActive(share() > 0);
    }
    if (_handle) _handle->setAnchors({share(), _handle->anchorMin().y}, {share(), _handle->anchorMax().y});
}

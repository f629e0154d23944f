#pragma once

#include "engine/template/binding.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/slider.hpp"

// Turns a slider into a knob for any number that a template can set, such as "_steps.0._duration": so that a designer
// finds the right one by playing with it.
class FieldKnob : public Component {
    REGISTERED_CLASS
protected:
    void onStarted() override;

private:
    struct Place;
    Place place() const;
    void show(double value);

    Ref<Object> _on;  // some component there has the field
    Text _field;
    Ref<Slider> _slider;
    Ref<Label> _shown;
    Bindings _changed;
};

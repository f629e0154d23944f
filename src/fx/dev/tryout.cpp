/*
 * Builds a page's sliders from the list that its subclass gives, and plays once shortly after the
 * start. _parameters holds the chosen numbers: the sliders write there, and play() reads them
 * through number(). Moving a slider only stores its number.
 */
#include "fx/dev/tryout.hpp"

#include "base/text/format.hpp"
#include "base/value/convert.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/slider.hpp"

// Has no maker, since play() is pure virtual and only subclasses can be made.
const ClassInfo Tryout::info("Tryout", &Component::info, nullptr,
                             {field("_stage", &Tryout::_stage), field("_controls", &Tryout::_controls),
                              field("_control", &Tryout::_control), field("_values", &Tryout::_values)},
                             {method("playAgain", &Tryout::playAgain)});

void Tryout::onStarted() {
    _parameters = parameters();
    for (size_t i = 0; i < _parameters.size(); ++i) {
        Parameter& parameter = _parameters[i];
        // An authored value goes before the subclass's own; one that is not a number counts as 0.
        if (const Value* value = _values.find(parameter.name))
            parameter.value = static_cast<float>(Convert::number(*value).value_or(0));
        addControl(parameter, i);
    }
    afterSeconds(0.3, [this] { play(); });
}

void Tryout::addControl(const Parameter& parameter, size_t index) {
    // Without a control the page still plays, with its starting numbers.
    auto control = _control.get();
    if (!control || !_controls) return;
    Object& made = control->copy(_controls.get());
    auto* label = made.child("name")->get<Label>();
    auto show = [this, label, index](float share) {
        Parameter& changed = _parameters[index];
        // Copies from 1 to 30 at a share of 0.5 gives 15.5, stored as 16. The rounding matters:
        // choice() cuts decimals off, and the names are indexed by this number.
        float value = changed.least + share * (changed.most - changed.least);
        changed.value = changed.whole ? std::round(value) : value;
        bool named = !changed.choices.empty();
        std::string text = named ? changed.choices[static_cast<size_t>(changed.value)].string()
                                 : Format::general(std::round(changed.value * 100) / 100, 4);
        label->setText(changed.name.string() + ": " + text);
    };
    auto* slider = made.getBelow<Slider>();
    slider->onChange.add(this, show);
    slider->setValue((parameter.value - parameter.least) / (parameter.most - parameter.least));
    // Called directly as well, so that the label gets its text even if setValue tells no listener.
    show(slider->value());
}

double Tryout::number(std::string_view parameter) const {
    for (const Parameter& one : _parameters)
        if (one.name == parameter) return one.value;
    return 0;
}

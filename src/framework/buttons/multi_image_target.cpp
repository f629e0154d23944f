/*
 * Carries a button's state over to other graphics as a tint. Both button classes let Button show
 * the state first and then call the static show, which looks for a MultiImageTarget on the same
 * object and does nothing without one. ButtonMultiTarget passes its own colours along, while
 * TrayButton leaves the choice to the component's.
 */
#include "framework/buttons/multi_image_target.hpp"

#include "engine/motion/fade.hpp"

template <>
const std::vector<Field> ConvertStruct<ButtonColours>::fields{
    field("normalColor", &ButtonColours::normalColor), field("highlightedColor", &ButtonColours::highlightedColor),
    field("pressedColor", &ButtonColours::pressedColor), field("selectedColor", &ButtonColours::selectedColor),
    field("disabledColor", &ButtonColours::disabledColor)};

const ClassInfo MultiImageTarget::info("MultiImageTarget", &Component::info, makes<MultiImageTarget>(),
                                       {field("targets", &MultiImageTarget::_targets),
                                        field("_colours", &MultiImageTarget::_colours)});
const ClassInfo ButtonMultiTarget::info("ButtonMultiTarget", &Button::info, makes<ButtonMultiTarget>(),
                                        {field("_colours", &ButtonMultiTarget::_colours)});
const ClassInfo TrayButton::info("TrayButton", &Button::info, makes<TrayButton>());

namespace {
constexpr double fading = 0.1;
}

// The result refers to a member, so it lives only as long as these colours do.
const Colour& ButtonColours::of(Selectable::State state) const {
    switch (state) {
        case Selectable::State::Normal:
            return normalColor;
        case Selectable::State::Highlighted:
            return highlightedColor;
        case Selectable::State::Pressed:
            return pressedColor;
        case Selectable::State::Selected:
            return selectedColor;
        case Selectable::State::Disabled:
            return disabledColor;
    }
    // Reached only by a value outside the enumerators; white is the neutral tint.
    return Colour::white;
}

void MultiImageTarget::show(const Selectable& button, Selectable::State state, bool instantly,
                            const ButtonColours* colours) {
    // Colours given by the caller win over those of the component.
    if (auto* beside = button.object().get<MultiImageTarget>())
        beside->fadeTo((colours ? *colours : beside->_colours).of(state), instantly);
}

void MultiImageTarget::fadeTo(const Colour& colour, bool instantly) {
    // Earlier fades end first, even for an instant change: one still running would paint over the
    // new colour. If a press is let go before its fade is done, the next fade replaces it instead
    // of competing with it.
    for (Tween& fade : std::exchange(_fades, {})) fade.kill();
    for (auto& target : _targets) {
        // A graphic may have been destroyed since it was added.
        if (!target) continue;
        if (instantly)
            target->setColour(colour);
        else
            _fades.push_back(tween::colourTo(*target, colour, fading));
    }
}

void ButtonMultiTarget::show(State state, bool instantly) {
    Button::show(state, instantly);
    MultiImageTarget::show(*this, state, instantly, &_colours);
}

void TrayButton::show(State state, bool instantly) {
    Button::show(state, instantly);
    MultiImageTarget::show(*this, state, instantly);
}

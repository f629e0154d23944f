#pragma once

#include "base/registry/convert_geometry.hpp"
#include "engine/draw/graphic.hpp"
#include "engine/ui/button.hpp"

// The tints of a button's states.
struct ButtonColours {
    Colour normalColor = Colour::white;
    Colour highlightedColor = Colour::hex(0xF5F5F5);
    Colour pressedColor = Colour::hex(0xC8C8C8);
    Colour selectedColor = Colour::hex(0xF5F5F5);
    Colour disabledColor = Colour::hex(0xC8C8C8, 128 / 255.f);

    const Colour& of(Selectable::State state) const;
};
template <>
struct ConvertType<ButtonColours> : ConvertStruct<ButtonColours> {};

// Beside a button: pictures, texts and puppets anywhere that take on a tint with its states.
class MultiImageTarget : public Component {
    REGISTERED_CLASS
public:
    MultiImageTarget() : Component(Steps::None) {}

    void addTarget(Graphic& graphic) { _targets.emplace_back(&graphic); }
    void resetTargets() { _targets.clear(); }

    // What stands beside the button, if anything does; in its own colours, or in the button's.
    static void show(const Selectable& button, Selectable::State state, bool instantly,
                     const ButtonColours* colours = nullptr);

private:
    void fadeTo(const Colour& colour, bool instantly);

    std::vector<Ref<Graphic>> _targets;
    ButtonColours _colours;
    std::vector<Tween> _fades;
};

// A button that brings its own colours for its MultiImageTarget.
class ButtonMultiTarget : public Button {
    REGISTERED_CLASS
protected:
    void show(State state, bool instantly) override;

private:
    ButtonColours _colours;
};

// A plain button of a list whose MultiImageTarget follows it. That a drag on it scrolls the list is every button's.
class TrayButton : public Button {
    REGISTERED_CLASS
protected:
    void show(State state, bool instantly) override;
};

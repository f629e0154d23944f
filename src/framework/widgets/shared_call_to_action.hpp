#pragma once

#include "common/localization/string_localized.hpp"
#include "engine/text/label.hpp"

// A word to the player, above everything: "Scratch!" It pulses and is gone.
class SharedCallToAction : public Component {
    REGISTERED_CLASS
public:
    // Takes a quarter longer than the duration, then calls back.
    static SharedCallToAction* Make(StringLocalized label, Action callback, float duration);

private:
    void animate(Action callback, float duration);

    Ref<Label> _label;
    Ref<Object> _container;
    Text _callToAction{"effects/go"};
};

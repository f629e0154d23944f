#pragma once

#include "data/ml/tabulon_ml.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Label;
class MLDisplay;

// Tells what a prize is for, and shows it.
class ModalPrizeDescription : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    // Without a text its button says "OK". None when there is no such dialog.
    static ModalPrizeDescription* Make(const Text& body, const TabulonMLPtr& payout, const Text& buttonText = {});

private:
    // Authored.
    Ref<MLDisplay> _payout;
    Ref<Label> _body, _buttonText;
};

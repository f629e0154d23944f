#pragma once

#include "common/localization/mono_text_localized.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

// After the free spin: one more for a film. Who has never bought anything can only decline after the seconds of a
// setting. Who has golden spins reads that their wheel comes next.
class ModalSpinAd : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    // One of the two is called, once.
    static void Make(Action notWatch, Action rewardWatch);

    void tapNoThanks();
    void tapWatch();  // the film was seen to its end
    void processInput() override;

    class StateContinue;
    class StateTimer;

private:
    void answer(Action& which);

    // Authored.
    TextLocalized _textTimer;  // with the seconds left
    Ref<MonoTextLocalized> _line;

    Action _notWatch, _rewardWatch;
};

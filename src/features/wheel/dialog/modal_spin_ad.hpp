#pragma once

#include "common/localization/text_localized.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

// After the free spin: one more for a film. Who has never bought anything can only decline after the seconds of a
// setting.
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

    TextLocalized _textTimer;  // authored, with the seconds left
    Action _notWatch, _rewardWatch;
};

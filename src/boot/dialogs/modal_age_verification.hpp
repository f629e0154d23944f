#pragma once

#include "common/localization/text_localized.hpp"
#include "framework/dialogs/mono_modal.hpp"

class Button;
class InputField;

// Asks the player's age, and lets only adults on. After too many wrong answers it stays shut for some hours. The device
// remembers both; the server hears of neither.
class ModalAgeVerification : public MonoModal {
    REGISTERED_CLASS
public:
    static bool Prompt();  // whether this player is to be asked
    static bool AgeVerified();
    static bool LockedOut();

    static ModalAgeVerification* Make(Action callback);  // called when he has passed
    void make() override;
    void tapSubmitAge();
    void detectState();  // shut or open, as the clock says
    void processInput() override {}

private:
    void onFrame() override;
    void setShut(bool shut);

    // Authored.
    TextLocalized _textErrorTryAgain, _textErrorTryAgainLater, _textErrorEnterSomething;
    Ref<InputField> _input;
    Ref<Button> _button;

    int32_t _attempts = 0;
    bool _shut = false;
    Action _callback;
};

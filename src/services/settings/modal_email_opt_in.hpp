#pragma once

#include "common/localization/text_localized.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Button;
class InputField;

// Asks for an e-mail address, and promises something for it. The address goes to the service that will write; the
// game's server only hears that the player has agreed, and pays.
class ModalEmailOptIn : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalEmailOptIn> initialization = {}, const Text& prefabKey = "modal_message_email_optin");
    void make() override;

    void checkInputEmail(const Text& typed);
    void tapSubmit();

    Action onEmailSent;  // of whoever opens the dialog

private:
    class ParentState;
    class StateDefault;
    class StateThanks;

    // Authored.
    Ref<Label> _rewardText;
    Ref<InputField> _inputField;
    Ref<Button> _buttonSubmit;
    Ref<Object> _textValid;  // says that the address is none yet
    TextLocalized _emailRewardLocalized;
};

#pragma once

#include "common/localization/text_localized.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

// Tells the player something and has one button to dismiss it. Whoever has to go on afterwards listens to `onClose`.
class ModalMessage : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(const StringLocalized& message, Step<ModalMessage> initialization = {},
                     const Text& prefabKey = "modal_message");
    static void Make(const StringLocalized& message, const StringLocalized& textButton,
                     Step<ModalMessage> initialization = {}, const Text& prefabKey = "modal_message");

    // For the set-up.
    ModalMessage& initialize(const StringLocalized& message);
    ModalMessage& initTitle(const StringLocalized& title);
    ModalMessage& initButtonText(const StringLocalized& textButton);
    ModalMessage& initSessionExpire();  // there is no button; only the back key closes it

    void make() override;

private:
    void showTexts();

    TextLocalized _textTitle, _textMessage, _textButton;  // with the labels that show them
    Ref<Object> _head;                                    // with the title; not there when there is none
    Ref<Object> _button;
};

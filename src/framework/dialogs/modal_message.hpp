#pragma once

#include "framework/dialogs/modal_words.hpp"

// Tells the player something and has one button to dismiss it. Whoever has to go on afterwards listens to `onClose`.
class ModalMessage : public ModalWords {
    REGISTERED_CLASS
public:
    static void Make(const StringLocalized& message, Step<ModalMessage> initialization = {},
                     const Text& prefabKey = "modal_message");
    static void Make(const StringLocalized& message, const StringLocalized& textButton,
                     Step<ModalMessage> initialization = {}, const Text& prefabKey = "modal_message");

    // For the set-up.
    void initButtonText(const StringLocalized& textButton) { _textButton.setText(textButton); }
    void initSessionExpire();  // whatever closes it begins the game anew, on this device

private:
    void showTexts() override;

    TextLocalized _textButton;  // with the labels that show it
};

#include "framework/dialogs/modal_message.hpp"

const ClassInfo ModalMessage::info("ModalMessage", &ModalWords::info, makes<ModalMessage>(),
                                   {field("_textButton", &ModalMessage::_textButton),
                                    field("_button", &ModalMessage::_button)});

void ModalMessage::Make(const StringLocalized& message, Step<ModalMessage> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalMessage>(
        [=](ModalMessage& modal) {
            modal.initialize(message);
            if (initialization) initialization(modal);
        },
        prefabKey);
}

void ModalMessage::Make(const StringLocalized& message, const StringLocalized& textButton,
                        Step<ModalMessage> initialization, const Text& prefabKey) {
    Make(
        message,
        [=](ModalMessage& modal) {
            if (initialization) initialization(modal);
            modal.initButtonText(textButton);
        },
        prefabKey);
}

void ModalMessage::initSessionExpire() {
    if (_button) _button->setActive(false);
}

void ModalMessage::showTexts() {
    ModalWords::showTexts();
    _textButton.show();
}

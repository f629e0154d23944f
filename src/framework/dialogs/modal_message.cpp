#include "framework/dialogs/modal_message.hpp"

#include "engine/services/device/device.hpp"

const ClassInfo ModalMessage::info("ModalMessage", &ModalWords::info, makes<ModalMessage>(),
                                   {field("_textButton", &ModalMessage::_textButton)});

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
    initButtonText(StringLocalized("session_expired_button"));
    onClose.add(DeviceService::beginAnew);
}

void ModalMessage::showTexts() {
    ModalWords::showTexts();
    _textButton.show();
}

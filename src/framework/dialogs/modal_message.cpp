#include "framework/dialogs/modal_message.hpp"

#include "common/localization/localizations.hpp"

const ClassInfo ModalMessage::info("ModalMessage", &MonoModalAnimated::info, makes<ModalMessage>(),
                                   {field("_textTitle", &ModalMessage::_textTitle),
                                    field("_textMessage", &ModalMessage::_textMessage),
                                    field("_textButton", &ModalMessage::_textButton),
                                    field("_head", &ModalMessage::_head), field("_button", &ModalMessage::_button)});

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

// A text takes another one's place, but keeps its labels.
ModalMessage& ModalMessage::initialize(const StringLocalized& message) {
    _textMessage.StringLocalized::operator=(message);
    return *this;
}
ModalMessage& ModalMessage::initTitle(const StringLocalized& title) {
    _textTitle.StringLocalized::operator=(title);
    return *this;
}
ModalMessage& ModalMessage::initButtonText(const StringLocalized& textButton) {
    _textButton.StringLocalized::operator=(textButton);
    return *this;
}
ModalMessage& ModalMessage::initSessionExpire() {
    if (_button) _button->setActive(false);
    return *this;
}

void ModalMessage::make() {
    MonoModalAnimated::make();
    showTexts();
    Localizations2::OnLanguageChanged->add(this, [this](int32_t) { showTexts(); });
}

void ModalMessage::showTexts() {
    _textMessage.value();
    _textButton.value();
    Text title = _textTitle.value();
    if (_head) _head->setActive(!title.empty());
}

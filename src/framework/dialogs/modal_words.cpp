#include "framework/dialogs/modal_words.hpp"

#include "common/localization/localizations.hpp"

const ClassInfo ModalWords::info("ModalWords", &MonoModalAnimated::info, nullptr,
                                 {field("_textTitle", &ModalWords::_textTitle),
                                  field("_textMessage", &ModalWords::_textMessage),
                                  field("_head", &ModalWords::_head)});

void ModalWords::make() {
    MonoModalAnimated::make();
    showTexts();
    Localizations2::OnLanguageChanged->add(this, [this](int32_t) { showTexts(); });
}

void ModalWords::showTexts() {
    _textMessage.show();
    _textTitle.show();
    if (_head) _head->setActive(!_textTitle.value().empty());
}

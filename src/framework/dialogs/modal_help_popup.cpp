#include "framework/dialogs/modal_help_popup.hpp"

#include "common/content/content_slot.hpp"
#include "common/localization/text_label.hpp"
#include "common/templates/templates.hpp"
#include "engine/text/label.hpp"

const ClassInfo ModalHelpPopup::info("ModalHelpPopup", &MonoModalAnimated::info, makes<ModalHelpPopup>(),
                                     {field("_description", &ModalHelpPopup::_description),
                                      field("_title", &ModalHelpPopup::_title),
                                      field("_sprite", &ModalHelpPopup::_sprite)});

ModalHelpPopup* ModalHelpPopup::Make(const Text& title, const Value& sprite, const Text& description) {
    Object* made = Helpers::CreateSceneObject("modal/modalHelpPopup");
    auto* popup = made ? made->get<ModalHelpPopup>() : nullptr;
    if (popup) popup->make(title, sprite, description);
    return popup;
}

void ModalHelpPopup::make(const Text& title, const Value& sprite, const Text& description) {
    make();
    if (_title) TextLabelExtensions::SetTextProperties(*_title, title);
    if (_description) TextLabelExtensions::SetTextProperties(*_description, description);
    if (!_sprite) return;
    _sprite->object().setActive(false);  // until the picture is there
    Helpers::SetContent(_sprite.get(), sprite, Helpers::SlotSize::Keep, [picture = _sprite] {
        if (picture) picture->object().setActive(true);
    });
}

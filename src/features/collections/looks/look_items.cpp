#include "features/collections/looks/look_items.hpp"

#include "common/game/session.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/motion/fade.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/displays/show_look.hpp"
#include "features/collections/looks/customizations.hpp"
#include "features/collections/looks/modal_customization_info.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/dialogs/refusal.hpp"
#include "net/commands/progress/things.hpp"

using LookTile = ChickletTokenCustomization;
using LookItem = ChickletCustomizationItem;

const ClassInfo LookTile::info("ChickletTokenCustomization", &MonoChicklet::info, makes<LookTile>(),
                               {field("_icon", &LookTile::_icon),
                                field("_stateController", &LookTile::_stateController),
                                field("disableTap", &LookTile::disableTap),
                                field("presetCustomizationId", &LookTile::presetCustomizationId)},
                               {method("tapCustomizationInfo", &LookTile::tapCustomizationInfo)});

const ClassInfo LookItem::info("ChickletCustomizationItem", &MonoChicklet::info, makes<LookItem>(),
                               {field("_tile", &LookItem::_tile), field("_name", &LookItem::_name),
                                field("_reason", &LookItem::_reason), field("_nameGroup", &LookItem::_nameGroup),
                                field("_equipGroup", &LookItem::_equipGroup),
                                field("_equipButton", &LookItem::_equipButton)},
                               {method("tapEquip", &LookItem::tapEquip)});

class LookTile::StateEquipped : public MonoState {};
class LookTile::StateNotEquipped : public MonoState {};
class LookTile::StateLocked : public MonoState {};

void LookTile::init(const TypeRowPtr& tRow, User& who) {
    initData(tRow);
    _who = &who;
    Helpers::showLook(tRow, *_icon, who);
    _slotChanges = who["customization_slots"]->onUpdate.add(this, [this](TabulonRow*) { updateSlot(); });
    updateSlot();
}

void LookTile::init(int32_t customizationId) {
    initData(TypeSelect::Select("customizations", customizationId));
    object().setActive(type() != nullptr);
    if (!type()) return;
    Helpers::showLook(type(), *_icon, *Game::Me());
    if (_stateController) _stateController->toState<StateNotEquipped>();
}

void LookTile::onStarted() {
    MonoChicklet::onStarted();
    if (presetCustomizationId > 0) init(presetCustomizationId);
}

void LookTile::updateSlot() {
    auto* who = static_cast<User*>(_who.get());
    bool locked = !Customizations::customizationUnlocked(type()->id(), who);
    _icon->object().get<CanvasGroup>()->setGrey(locked ? 1 : 0);
    if (locked)
        _stateController->toState<StateLocked>();
    else if (Customizations::customizationEquipped(type()->id(), who))
        _stateController->toState<StateEquipped>();
    else
        _stateController->toState<StateNotEquipped>();
}

void LookTile::tapCustomizationInfo() {
    if (!disableTap && _who) ModalCustomizationInfo::Make(type(), static_cast<User&>(*_who));
}

void LookItem::initData(const TypeRowPtr& row) {
    MonoChicklet::initData(row);
    _tile->init(row, *Game::Me());
    _name->setText(row->getString("name"));
    int32_t level = row->getInt("level");
    if (level > 0 && level <= Game::Me()->getLevel()) _reason.apply({level});  // others come with a pass or a parcel
    restWhileAsked(*_equipButton, "CustomizationEquip", {{"customizationId", row->id()}});
    (*Game::Me())["customization_slots"]->onUpdate.add(this, [this](TabulonRow*) { updateSlot(); });
    updateSlot();
}

// The tile says that it is in use.
void LookItem::updateSlot() {
    _equipButton->object().setActive(!Customizations::customizationEquipped(type()->id()));
}

void LookItem::tapEquip() {
    ServerBase::CustomizationEquip(type()->id(), type()->getInt("group"), [](const ServerRequest& reply) {
        if (!reply.wasSuccessful()) explainRefusal(reply);
    });
}

void LookItem::setNonVisiable() {
    _nameGroup->setAlpha(0);
    _equipGroup->setAlpha(0);
    _equipGroup->setInteractable(false);
}

void LookItem::setVisible() {
    tween::fadeTo(_nameGroup, 1, 0.5);
    tween::fadeTo(_equipGroup, 1, 0.5);
    _equipGroup->setInteractable(true);
}

#include "features/collections/looks/look_items.hpp"

#include "common/content/content_slot.hpp"
#include "common/game/session.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/user/user.hpp"
#include "engine/motion/fade.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/looks/customizations.hpp"
#include "features/collections/looks/modal_customization_info.hpp"
#include "net/commands/progress/things.hpp"
#include "room/balls/bingo_ball.hpp"
#include "room/daub/shared_daub.hpp"

using LookTile = ChickletTokenCustomization;
using LookItem = ChickletCustomizationItem;

const ClassInfo LookTile::info("ChickletTokenCustomization", &MonoChicklet::info, makes<LookTile>(),
                               {field("_icon", &LookTile::_icon),
                                field("_stateController", &LookTile::_stateController),
                                field("disableTap", &LookTile::disableTap)},
                               {method("tapCustomizationInfo", &LookTile::tapCustomizationInfo)});

const ClassInfo LookItem::info("ChickletCustomizationItem", &MonoChicklet::info, makes<LookItem>(),
                               {field("_tile", &LookItem::_tile), field("_name", &LookItem::_name),
                                field("_nameGroup", &LookItem::_nameGroup),
                                field("_equipGroup", &LookItem::_equipGroup),
                                field("_equipButton", &LookItem::_equipButton)},
                               {method("tapEquip", &LookItem::tapEquip)});

class LookTile::StateEquipped : public MonoState {};
class LookTile::StateNotEquipped : public MonoState {};
class LookTile::StateLocked : public MonoState {};

namespace {
// A dauber's mark or a ball of the set, as they are in a round. None for what has only a picture.
Object* makeDisplay(const TypeRowPtr& look) {
    if (look->getInt("group") == Helpers::settingInt("dauber_group", 1)) {
        SharedDaub* daub = SharedDaub::Make(look);
        return daub ? &daub->trigger("bingo4_shop", true).object() : nullptr;
    }
    Text path = look->hasColumn("prefab") ? Text(look->getJson("prefab")["prefab"].text()) : Text();
    Object* display = path.empty() ? nullptr : Helpers::CreateSceneObject(path);
    constexpr size_t columnN = 2;
    if (auto* ball = display ? display->get<BingoBall>() : nullptr) ball->setBallImage(columnN);
    return display;
}

void showLook(const TypeRowPtr& look, Image& icon) {
    icon.object().destroyChildren();
    Object* display = makeDisplay(look);
    icon.setEnabled(!display);
    if (!display) return Helpers::SetContent(&icon, look->getString("sprite"));
    display->setParent(&icon.object());
    display->setScale(icon.object().width() / display->width());
}
}  // namespace

void LookTile::init(const TypeRowPtr& tRow, User& who) {
    initData(tRow);
    _who = &who;
    showLook(tRow, *_icon);
    _slotChanges = who["customization_slots"]->onUpdate.add(this, [this](TabulonRow*) { updateSlot(); });
    updateSlot();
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
    (*Game::Me())["customization_slots"]->onUpdate.add(this, [this](TabulonRow*) { updateSlot(); });
    updateSlot();
}

// The tile says that it is in use.
void LookItem::updateSlot() {
    _equipButton->object().setActive(!Customizations::customizationEquipped(type()->id()));
}

void LookItem::tapEquip() {
    ServerBase::CustomizationEquip(type()->id(), type()->getInt("group"));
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

#include "features/collections/inventory/shared_inventory_promotion.hpp"

#include "base/text/format.hpp"
#include "common/game/session.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "display/info/modal_power_up_info.hpp"
#include "engine/draw/image.hpp"
#include "framework/lists/mono_tray2.hpp"

using Item = ChickletInventoryItem;

const ClassInfo Item::info("ChickletInventoryItem", &MonoChicklet::info, makes<Item>(),
                           {field("_amount", &Item::_amount), field("_nameLocalized", &Item::_nameLocalized),
                            field("_icon", &Item::_icon)},
                           {method("onTap", &Item::onTap)});
const ClassInfo SharedInventoryPromotion::info("SharedInventoryPromotion", &Component::info,
                                               makes<SharedInventoryPromotion>(),
                                               {field("_monoTray", &SharedInventoryPromotion::_monoTray)});

void Item::init(const TypeRowPtr& tRow) {
    _id = tRow->id();
    TabulonRowPtr mine = (*Game::Me())["power_ups"]->getOrCreate(_id);
    mine->onUpdate.add(this, [this](TabulonRow* row) { updateRow(*row); });
    updateRow(*mine);
    _icon->setPicture(tRow->getString("sprite"));
    _nameLocalized->setText(tRow->getString("name"));
}

void Item::updateRow(const TabulonRow& row) {
    _amount->setText("x" + Format::grouped(row.getLong("amount")));
}

void Item::onTap() {
    if (_id != -1) ModalPowerUpInfo::Make(_id);
}

SharedInventoryPromotion* SharedInventoryPromotion::Make() {
    return Helpers::Create<SharedInventoryPromotion>("shared/sharedInventoryPromotion");
}

void SharedInventoryPromotion::onCreated() {
    if (!TypeSelect::Exists("power_ups")) return;  // as in a preview
    _monoTray->fillWith<Item>(TypeSelect::Select("power_ups")->rows(),
                              [](Item& item, const TypeRowPtr& powerUp) { item.init(powerUp); });
}

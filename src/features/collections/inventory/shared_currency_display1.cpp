#include "features/collections/inventory/shared_currency_display1.hpp"

#include "common/content/content_slot.hpp"
#include "common/content/pictures.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/types/type_select.hpp"
#include "display/info/modal_currency_info.hpp"
#include "display/info/modal_power_up_info.hpp"
#include "features/store/shop/open_shop.hpp"
#include "sync/local/local_inventory_manager.hpp"

const ClassInfo SharedCurrencyDisplay1::info(
    "SharedCurrencyDisplay1", &SharedInventoryTabulonRow::info, makes<SharedCurrencyDisplay1>(),
    {field("_glintIcon", &SharedCurrencyDisplay1::_glintIcon), field("_shopId", &SharedCurrencyDisplay1::_shopId),
     field("_shopTemplateKey", &SharedCurrencyDisplay1::_shopTemplateKey),
     field("_shopButton", &SharedCurrencyDisplay1::_shopButton)},
    {method("tapShop", &SharedCurrencyDisplay1::tapShop), method("tapStockup", &SharedCurrencyDisplay1::tapStockup),
     method("tapCurrencyInfo", &SharedCurrencyDisplay1::tapCurrencyInfo),
     method("tapDescription", &SharedCurrencyDisplay1::tapDescription)});

Text SharedCurrencyDisplay1::tableName() const {
    constexpr std::string_view local = LocalInventoryManager::LocalRowsetPrepend;
    std::string_view rowSet = observedRowSetName().view();
    return rowSet.starts_with(local) ? rowSet.substr(local.size()) : rowSet;
}

void SharedCurrencyDisplay1::initialize() {
    auto* shown = LocalInventoryManager::Instance();
    if (shown && observedRowId() > 0) shown->makeLocalRow(tableName(), {observedRowId()});
    SharedInventoryTabulonRow::initialize();
    if (!observedRow() || observedRowId() < 1) return;
    if (TypeRowPtr thing = TypeSelect::Select(tableName(), observedRowId())) showPicture(thing->getString("sprite"));
}

void SharedCurrencyDisplay1::showPicture(const Text& picture) {
    for (Image* image : {_icon.get(), _glintIcon.get()})
        if (image && !picture.empty()) Helpers::SetContent(image, picture);
}

void SharedCurrencyDisplay1::setTabulonRow(const TabulonRow& row) {
    overrideSetupValues(row.rowSet().name(), row.rowKey(), observedColumnName());
    initialize();
}

void SharedCurrencyDisplay1::setZML(const TabulonMLPtr& source) {
    std::vector<TabulonMLPtr> tokens = source->tokens();
    auto* cell = tokens.empty() ? nullptr : dynamic_cast<TabulonMLLeafCell*>(tokens.front().get());
    if (!cell) throw GameError("a counter can only follow a single cell");
    if (_valueDisplay) _valueDisplay->setMLSource(source);
    overrideSetupValues(cell->rowSet(), cell->rowKey(), observedColumnName());
    showPicture(Helpers::GetSprite(cell->data()));
}

void SharedCurrencyDisplay1::resetInventoryDisplay() {
    if (auto* shown = LocalInventoryManager::Instance()) shown->resetLocalRow(tableName(), {observedRowId()});
}

void SharedCurrencyDisplay1::tapShop() {
    Helpers::OpenShop(_shopId > 0 ? _shopId : Helpers::settingInt(Constants::Settings::UsualShopTab));
}

void SharedCurrencyDisplay1::tapStockup() {
    _shopTemplateKey.empty() ? tapShop() : MonoModal::Make(_shopTemplateKey);
}

void SharedCurrencyDisplay1::tapCurrencyInfo() {
    if (!observedRow()) return tapShop();
    if (tableName() == "power_ups") return ModalPowerUpInfo::Make(observedRowId());
    if (tableName() == Constants::Currencies::TableName) tapDescription();
}

void SharedCurrencyDisplay1::tapDescription() {
    ModalCurrencyInfo::Make({.rowId = observedRowId()});
}

void SharedCurrencyDisplay1::hideShopButton() {
    if (_shopButton) _shopButton->setActive(false);
}

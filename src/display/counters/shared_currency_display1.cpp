#include "display/counters/shared_currency_display1.hpp"

#include "common/content/content_slot.hpp"
#include "common/platform/navigation.hpp"
#include "common/settings/constants.hpp"
#include "display/info/modal_currency_info.hpp"
#include "display/info/modal_power_up_info.hpp"

const ClassInfo SharedCurrencyDisplay1::info("SharedCurrencyDisplay1", &SharedInventoryTabulonRow::info,
                                             makes<SharedCurrencyDisplay1>(),
                                             {field("_shopId", &SharedCurrencyDisplay1::_shopId),
                                              field("_shopButton", &SharedCurrencyDisplay1::_shopButton)},
                                             {method("tapShop", &SharedCurrencyDisplay1::tapShop),
                                              method("tapCurrencyInfo", &SharedCurrencyDisplay1::tapCurrencyInfo)});

void SharedCurrencyDisplay1::initialize() {
    SharedInventoryTabulonRow::initialize();
    TypeRowPtr type = observedRow() ? observedRow()->type() : nullptr;
    if (type && _icon) Helpers::SetContent(_icon.get(), type->getString("sprite"));
}

void SharedCurrencyDisplay1::tapShop() {
    Helpers::OpenShop(_shopId);
}

void SharedCurrencyDisplay1::tapCurrencyInfo() {
    if (observedRowSetName() == "power_ups")
        ModalPowerUpInfo::Make(observedRowId());
    else
        ModalCurrencyInfo::Make({.rowId = observedRowId(), .rowSet = observedRowSetName()});
}

void SharedCurrencyDisplay1::hideShopButton() {
    if (_shopButton) _shopButton->setActive(false);
}

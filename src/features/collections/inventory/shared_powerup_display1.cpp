#include "features/collections/inventory/shared_powerup_display1.hpp"

#include "common/game/session.hpp"
#include "common/settings/constants.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "display/info/modal_currency_info.hpp"
#include "features/store/shop/open_shop.hpp"
#include "sync/local/local_inventory_manager.hpp"

const ClassInfo SharedPowerupDisplay1::info(
    "SharedPowerupDisplay1", &SharedInventoryTabulonRowSet::info, makes<SharedPowerupDisplay1>(),
    {field("_icon", &SharedPowerupDisplay1::_icon), field("_shopButton", &SharedPowerupDisplay1::_shopButton)},
    {method("tapPowerups", &SharedPowerupDisplay1::tapPowerups),
     method("tapPowerupInfo", &SharedPowerupDisplay1::tapPowerupInfo),
     method("tutorialOverrideFrom", &SharedPowerupDisplay1::tutorialOverrideFrom),
     method("tutorialOverrideTo", &SharedPowerupDisplay1::tutorialOverrideTo)});

namespace {
using Constants::Currencies::CommonPowerUpId;
using Constants::Currencies::RandomPowerUpId;

template <class Call>
void eachPowerUpRow(Call call) {
    for (int32_t id = CommonPowerUpId; id <= RandomPowerUpId; ++id) call("currencies", id);
    for (const TypeRow& kind : TypeSelect::Select("power_ups")) call("power_ups", kind.id());
}

TabulonRowPtr shownRow(std::string_view rowSet, int32_t id) {
    TabulonRowSet* rows =
        Game::Me() ? Game::Me()->getRowSet(LocalInventoryManager::getLocalRowsetName(rowSet)) : nullptr;
    return rows ? rows->get(id) : nullptr;
}
}  // namespace

bool SharedPowerupDisplay1::IsPowerUp(std::string_view rowSet, int32_t rowKey) {
    return rowSet == "power_ups" || (rowSet == "currencies" && rowKey >= CommonPowerUpId && rowKey <= RandomPowerUpId);
}

void SharedPowerupDisplay1::initialize() {
    if (auto* shown = LocalInventoryManager::Instance())
        eachPowerUpRow([&](const Text& rowSet, int32_t id) { shown->makeLocalRow(rowSet, {id}); });
    SharedInventoryTabulonRowSet::initialize();
    updateDisplayValue();
}

void SharedPowerupDisplay1::addListeners() {
    _rowChanges.clear();
    eachPowerUpRow([this](std::string_view rowSet, int32_t id) {
        if (TabulonRowPtr row = shownRow(rowSet, id))
            _rowChanges.emplace_back(row->onUpdate.add(this, [this](TabulonRow*) { setDirtyData(); }));
    });
}

int32_t SharedPowerupDisplay1::getCurrentValue() {
    return SharedInventoryTabulonRowSet::getCurrentValue() + getPowerUpCurrencyAmount();
}

int32_t SharedPowerupDisplay1::getPowerUpCurrencyAmount() const {
    int32_t sum = 0;
    for (int32_t id = CommonPowerUpId; id <= RandomPowerUpId; ++id)
        if (TabulonRowPtr row = shownRow("currencies", id)) sum += row->getInt("amount");
    return sum;
}

void SharedPowerupDisplay1::updateDisplayValue(Action onComplete, float) {
    SharedInventoryTabulonRowSet::updateDisplayValue(std::move(onComplete));
}

void SharedPowerupDisplay1::resetInventoryDisplay() {
    if (auto* shown = LocalInventoryManager::Instance())
        eachPowerUpRow([&](const Text& rowSet, int32_t id) { shown->resetLocalRow(rowSet, {id}); });
}

void SharedPowerupDisplay1::tutorialOverrideFrom(int32_t fromAmount) {
    hardSetValue(fromAmount, Mode::Never);
}

void SharedPowerupDisplay1::tapPowerups() {
    constexpr int32_t powerUpTab = 2;
    Helpers::OpenShop(powerUpTab);
}

void SharedPowerupDisplay1::tapPowerupInfo() {
    ModalCurrencyInfo::Make({.rowId = Constants::Currencies::PowerupsGeneral});
}

void SharedPowerupDisplay1::hideShopButton() {
    if (_shopButton) _shopButton->setActive(false);
}

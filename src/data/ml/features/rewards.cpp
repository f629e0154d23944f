#include "data/ml/features/rewards.hpp"

#include "base/value/convert.hpp"
#include "common/format/dates.hpp"
#include "common/game/session.hpp"
#include "data/ml/detail/nesting.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/types/type_select.hpp"
#include "data/user/my_rows.hpp"
#include "data/user/user.hpp"

namespace {
TabulonRowPtr myRow(std::string_view rowSet, int32_t key) {
    TabulonRowSet* rows = Game::MyRows(rowSet);
    return rows ? rows->getOrCreate(key) : nullptr;
}

std::shared_ptr<TabulonMLLeaf> firstLeaf(TabulonML& expression) {
    std::vector<TabulonMLPtr> tokens = expression.tokens();
    return tokens.empty() ? nullptr : std::dynamic_pointer_cast<TabulonMLLeaf>(tokens[0]);
}
std::shared_ptr<TabulonMLLeaf> unlockCell(int32_t customization) {
    const Map cell = {{"type", "cell"},       {"operator", "+="},           {"target", 1},
                      {"column", "unlocked"}, {"rowSet", "customizations"}, {"rowKey", customization}};
    return firstLeaf(*TabulonML::Make(List{cell}));
}
}  // namespace

bool MLTokenStorySaleLookup::canAfford() {
    TypeRowPtr recipe = TypeSelect::Select("crafting_recipes", _rowKey);
    TabulonRowPtr mineOfIt = myRow("crafting_recipes", _rowKey);
    if (!recipe || !mineOfIt || mineOfIt->getInt("unlocked") < 1 || mineOfIt->getInt("crafting_recipes") != 0)
        return false;
    auto offer = std::dynamic_pointer_cast<TabulonMLLeafCell>(firstLeaf(*recipe->getZML("unlock_payout")));
    TabulonRowPtr sale = offer ? myRow("sale_packages", Convert::needInteger32(offer->rowKey())) : nullptr;
    return sale && (Helpers::UnixSystemTime() > sale->getInt("end_time") || sale->getInt("buys") > 0);
}

double MLTokenRewardNextTarget::progress() {
    return _milestone ? static_cast<double>(_milestone->claimableCount()) : 0;
}
bool MLTokenRewardNextTarget::canAfford() {
    return _milestone && _milestone->isAvailable() && _milestone->claimableCount() > 0;
}
void MLTokenRewardNextTarget::addEventListeners(Action callback) {
    if (_milestone) _listening = _milestone->onProgressUpdated.add(this, std::move(callback));
}

bool MLTokenMissionAvailable::canAfford() {
    TabulonRowSet* missions = Game::MyRows("missions");
    TabulonRowPtr mission = missions ? missions->get(_missionId) : nullptr;
    return !mission || mission->getInt("active") != 1 || mission->getInt("claimed") != 0;
}

bool MLTokenMissionClaimable::canAfford() {
    Nesting nesting;
    TypeRowPtr mission = TypeSelect::Select("missions", _missionId);
    return mission && mission->getZML("requires")->canAfford() == _target;
}

std::shared_ptr<TabulonMLLeaf> MLTokenCustomization::display() {
    return unlockCell(_customizationId);
}

MLDynamicCustomization::MLDynamicCustomization(std::string_view rowSet, int32_t rowKey, Text column,
                                               TabulonMLPtr defaultPayout)
    : _column(std::move(column)), _defaultPayoutML(std::move(defaultPayout)), _rowsetRow(myRow(rowSet, rowKey)) {}

std::shared_ptr<TabulonMLLeaf> MLDynamicCustomization::display() {
    int32_t chosen = _rowsetRow ? _rowsetRow->getInt(_column) : 0;
    return chosen < 1 ? firstLeaf(*_defaultPayoutML) : unlockCell(chosen);
}

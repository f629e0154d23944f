#include "display/counters/shared_inventory_rows.hpp"

#include "common/base/conversions.hpp"
#include "common/content/content_slot.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/ml/leaves/rows.hpp"
#include "data/user/my_rows.hpp"
#include "data/user/user.hpp"
#include "framework/root/game.hpp"

using RowCounter = SharedInventoryTabulonRow;
using SetCounter = SharedInventoryTabulonRowSet;

const ClassInfo RowCounter::info("SharedInventoryTabulonRow", &SharedInventory::info, makes<RowCounter>(),
                                 {field("_observedRowSetName", &RowCounter::_observedRowSetName),
                                  field("_observedRowKey", &RowCounter::_observedRowKey),
                                  field("_observedColumnName", &RowCounter::_observedColumnName),
                                  field("_icon", &RowCounter::_icon)});
const ClassInfo SetCounter::info("SharedInventoryTabulonRowSet", &SharedInventory::info, makes<SetCounter>(),
                                 {field("_observedRowSetName", &SetCounter::_observedRowSetName),
                                  field("_observedColumnName", &SetCounter::_observedColumnName)});

namespace {
// The amounts of those tokens that the counter is about.
template <class IsMine>
std::optional<int32_t> sum(TabulonML& ml, IsMine isMine) {
    std::optional<int32_t> total;
    for (const TabulonMLPtr& token : ml.tokens())
        if (isMine(*token)) total = total.value_or(0) + Helpers::ToInt32(token->target());
    return total;
}
}  // namespace

// One row

void RowCounter::initialize() {
    if (hasBeenInitialized() || _observedRowSetName.empty() || !Game::Me()) return;
    bind();
    SharedInventory::initialize();
}

void RowCounter::bind() {
    TabulonRowSet* rows = Game::MyRows(_observedRowSetName);
    _observedRow = rows ? rows->getOrCreateKey(_observedRowKey) : nullptr;
    updateDisplayValue();
}

void RowCounter::overrideSetupValues(const Text& rowSet, const Text& rowKey, const Text& column, const Text& image) {
    removeListeners();
    _observedRowSetName = rowSet;
    _observedRowKey = rowKey;
    _observedColumnName = column;
    if (!image.empty() && _icon) Helpers::SetContent(_icon.get(), image);
    if (!hasBeenInitialized()) return initialize();
    bind();
    if (running() && _listenForUpdates) addListeners();
}

void RowCounter::addListeners() {
    if (_observedRow) _changes = _observedRow->OnFrameAfterChange.add(this, [this](TabulonRow*) { setDirtyData(); });
}

int32_t RowCounter::getCurrentValue() {
    return _observedRow ? _observedRow->getInt(_observedColumnName) : 0;
}
int32_t RowCounter::observedRowId() const {
    return Helpers::ToInt32(_observedRowKey);
}

void RowCounter::updateDisplayValue(Action onComplete, float duration) {
    bool waits = AreUpdatesPaused() && _displayValueInitialized;
    if (_observedRow && !waits) return SharedInventory::updateDisplayValue(std::move(onComplete), duration);
    if (waits) setDirtyData();  // it catches up after the pause
    if (onComplete) onComplete();
}

bool RowCounter::isMine(TabulonMLLeafCell& cell) const {
    return cell.rowSet() == _observedRowSetName && cell.rowKey() == _observedRowKey;
}

void RowCounter::updateMinusValue(TabulonMLLeafCell& leaf, Action onComplete) {
    if (isMine(leaf))
        hardSetValue(getCurrentValue() - Helpers::ToInt32(leaf.targetHuman()), Mode::Default, std::move(onComplete));
    else if (onComplete)
        onComplete();
}

std::optional<int32_t> RowCounter::checkML(TabulonML& ml) {
    auto mine = [this](TabulonML& token) {
        auto* cell = dynamic_cast<TabulonMLLeafCell*>(&token);
        return cell && isMine(*cell) && cell->column() == _observedColumnName;
    };
    return sum(ml, mine);
}

// All rows of a set

void SetCounter::initialize() {
    if (hasBeenInitialized() || !Game::Me()) return;
    _observedRowSet = Game::MyRows(_observedRowSetName).get();
    updateDisplayValue();
    SharedInventory::initialize();
}

void SetCounter::addListeners() {
    if (_observedRowSet) _changes = _observedRowSet->OnFrameAfterChange.add(this, [this] { setDirtyData(); });
}

int32_t SetCounter::getCurrentValue() {
    return _observedRowSet ? Helpers::ToInt32(_observedRowSet->sum(_observedColumnName)) : 0;
}

std::optional<int32_t> SetCounter::checkML(TabulonML& ml) {
    auto mine = [this](TabulonML& token) {
        if (auto* cell = dynamic_cast<TabulonMLLeafCell*>(&token)) return cell->rowSet() == _observedRowSetName;
        auto* rows = dynamic_cast<TabulonMLLeafRowSet*>(&token);
        return rows && rows->rowSet() == _observedRowSetName;
    };
    return sum(ml, mine);
}

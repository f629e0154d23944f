#pragma once

#include "data/live/row_set.hpp"
#include "display/counters/shared_inventory.hpp"
#include "engine/draw/image.hpp"

// One column of one of the player's rows: an amount of a currency.
class SharedInventoryTabulonRow : public SharedInventory {
    REGISTERED_CLASS
public:
    void initialize() override;
    void addListeners() override;
    void removeListeners() override { _changes.disconnect(); }

    int32_t getCurrentValue() override;
    std::optional<int32_t> checkML(TabulonML& ml) override;
    void updateDisplayValue(Action onComplete = {}, float duration = 0.25f) override;
    void updateMinusValue(TabulonMLLeafCell& leaf, Action onComplete = {}) override;
    using SharedInventory::updateMinusValue;

    void updateInventoryToCurrentValueFromCell() { updateDisplayValue(); }

    // Shows another row from now on; without an image the icon stays.
    void overrideSetupValues(const Text& rowSet, const Text& rowKey, const Text& column, const Text& image = {});

    const Text& observedRowSetName() const { return _observedRowSetName; }
    const Text& observedColumnName() const { return _observedColumnName; }
    int32_t observedRowId() const;
    const TabulonRowPtr& observedRow() const { return _observedRow; }

protected:
    Ref<Image> _icon;  // authored

private:
    void bind();
    bool isMine(TabulonMLLeafCell& cell) const;

    // Authored.
    Text _observedRowSetName, _observedRowKey, _observedColumnName;

    TabulonRowPtr _observedRow;
    ScopedConnection _changes;
};

// One column summed over all rows of a set: all power-ups.
class SharedInventoryTabulonRowSet : public SharedInventory {
    REGISTERED_CLASS
public:
    void initialize() override;
    void addListeners() override;
    void removeListeners() override { _changes.disconnect(); }

    int32_t getCurrentValue() override;
    std::optional<int32_t> checkML(TabulonML& ml) override;
    TabulonRowSet* observedRowSet() const { return _observedRowSet.get(); }

private:
    // Authored.
    Text _observedRowSetName, _observedColumnName;

    Ref<TabulonRowSet> _observedRowSet;
    ScopedConnection _changes;
};

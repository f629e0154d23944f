#pragma once

#include "display/counters/shared_inventory.hpp"

// Several counters that are set up and drawn anew as one, such as those by Otto's wheel. It has no number of its own.
class SharedInventoryList : public SharedInventory {
    REGISTERED_CLASS
public:
    void initialize() override;
    int32_t getCurrentValue() override { return 0; }
    int32_t getDisplayedValue() override { return 0; }
    void updateDisplayValue(Action onComplete = {}, float duration = 0.25f) override;  // completes with the last
    std::optional<int32_t> checkML(TabulonML& ml) override;                            // as the first that knows it

private:
    std::vector<Ref<SharedInventory>> _sharedInventories;  // authored
};

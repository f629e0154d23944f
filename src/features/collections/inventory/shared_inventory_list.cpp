#include "features/collections/inventory/shared_inventory_list.hpp"

#include "framework/core/threader.hpp"

const ClassInfo SharedInventoryList::info("SharedInventoryList", &SharedInventory::info, makes<SharedInventoryList>(),
                                          {field("_sharedInventories", &SharedInventoryList::_sharedInventories)});

void SharedInventoryList::initialize() {
    SharedInventory::initialize();
    for (const Ref<SharedInventory>& counter : _sharedInventories)
        if (counter) counter->initialize();
    updateDisplayValue();
}

void SharedInventoryList::updateDisplayValue(Action onComplete, float) {
    auto counting = std::make_shared<Threader>(1, std::move(onComplete));
    for (const Ref<SharedInventory>& counter : _sharedInventories) {
        if (!counter) continue;
        counting->claim();
        counter->updateDisplayValue([counting] { counting->release(); });
    }
    counting->release();
}

std::optional<int32_t> SharedInventoryList::checkML(TabulonML& ml) {
    for (const Ref<SharedInventory>& counter : _sharedInventories)
        if (std::optional<int32_t> amount = counter ? counter->checkML(ml) : std::nullopt) return amount;
    return {};
}

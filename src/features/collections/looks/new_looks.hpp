#pragma once

#include <vector>

#include "base/life/event.hpp"
#include "base/value/text.hpp"

class CustomizationSync;

// A dialog that shows the new looks of one slot.
class IUnlockedCollectionsDialog {
public:
    virtual ~IUnlockedCollectionsDialog() = default;
    virtual void init(const std::vector<int32_t>& collectionIds, int32_t slotId, Action closed) = 0;

    // The looks' own template if all that name one agree, else the slot's, else the usual one.
    static Text GetPrefab(const std::vector<int32_t>& collectionIds, int32_t slotId);
};

namespace Helpers {
// One slot must be waiting. It is cleared when its dialog has closed.
void showFirstUnlockedSlot(CustomizationSync& sync, Action afterwards);
// One dialog for each slot, one after the other; the sync tells of the end. The action only runs when there is nothing
// to show.
void unlockCustomizationsPostgame(Action onComplete, CustomizationSync& sync);
}  // namespace Helpers

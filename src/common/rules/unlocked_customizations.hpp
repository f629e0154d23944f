#pragma once

#include <vector>

#include "base/life/event.hpp"

// Collections of customizations that the player has just unlocked, by the slot they belong to, until he has seen them.
class UnlockedCustomizations : public Tracked {
public:
    virtual bool empty() const = 0;
    virtual int32_t firstSlot() const = 0;
    virtual std::vector<int32_t> collections(int32_t slotId) const = 0;
    virtual void setDisplayingModal(bool displaying) = 0;
    virtual void clearGroup(int32_t slotId) = 0;  // when the last has gone, the end is told here
};

// The dialog that shows those of one slot.
class IUnlockedCollectionsDialog {
public:
    virtual ~IUnlockedCollectionsDialog() = default;
    virtual void init(const std::vector<int32_t>& collectionIds, int32_t slotId, Action closed) = 0;
};

namespace Helpers {
// One dialog for each slot, one after the other. The action only runs when there is nothing to show.
void unlockCustomizationsPostgame(Action onComplete, UnlockedCustomizations& sync);
}  // namespace Helpers

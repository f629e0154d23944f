#pragma once

#include <map>

#include "engine/scene/component.hpp"

class ServerRequest;
class TabulonRow;

// On a lobby: notices the looks that the player has won and not yet seen, and sorts them by slot for whoever shows
// them. It keeps quiet until the lobby's queue has completed. Nothing is shown here.
class CustomizationSync : public Component {
    REGISTERED_CLASS
public:
    Event<> onUnlockableCustomizationsAvailable;  // at least one slot waits
    Event<> onUnlockableCustomizationsComplete;   // the last one was cleared
    Event<int32_t> onUnlockedCustomizationCountChange;

    void showCustomizationUnlockAnimation();  // gathers, and tells of what waits
    const std::map<int32_t, std::vector<int32_t>>& slotsDict() const;
    bool conversionPending() const { return !slotsDict().empty(); }
    void clearGroup(int32_t slotId);
    bool displayingModal() const { return _displayingModal; }
    void setDisplayingModal(bool displaying) { _displayingModal = displaying; }

    void clearOldPendingUnlocks();  // tells the server that all were seen
    void customizationUnlock(int32_t customizationId, std::function<void(const ServerRequest&)> callback);

    int32_t claimableCount() const { return _claimable; }
    void becameClaimable() { onUnlockedCustomizationCountChange(++_claimable); }
    void becomeNotClaimable() { onUnlockedCustomizationCountChange(--_claimable); }

private:
    void onStarted() override;
    void listen();
    void onPopupsComplete() { gather(); }
    void gather();

    std::map<int32_t, ScopedConnection> _listeners;  // to the rows of the looks that are still locked
    int32_t _claimable = 0;
    bool _displayingModal = false, _mainQueueListener = false;
};

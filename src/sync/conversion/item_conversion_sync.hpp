#pragma once

#include <map>

#include "engine/scene/component.hpp"

class ItemConversionGroupListener;
class ServerRequest;
struct ItemConversionDisplay;

// On a screen that shows the player what the server has turned his things into. After `init` it also notices the groups
// of conversions that a device may ask for; when to run one is for the screen to decide.
class ItemConversionSync : public Component {
    REGISTERED_CLASS
public:
    Event<> onConversionAvailable;

    void init();                  // once more: adds the groups that are new
    bool hasPendingConversion();  // forgets those that could no longer be run
    // These two need a pending one.
    ItemConversionGroupListener& getPendingConverion(bool removeListener);
    void runPendingConversion(std::function<void(const ServerRequest&)> callback);
    void notifyObserver() { onConversionAvailable(); }

    static bool ConversionGroupAvailable(int32_t groupId);
    // In the dialog that its group names. Calls back when that closes, or at once when there is none.
    static void displayConversionResult(const ItemConversionDisplay& display, Action onClose);

private:
    void onDestroyed() override;

    float scanFrequency = 5;
    std::map<int32_t, std::shared_ptr<ItemConversionGroupListener>> _groupListeners;
    std::vector<ItemConversionGroupListener*> _pendingConversions;
};

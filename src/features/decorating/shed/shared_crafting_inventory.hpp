#pragma once

#include <set>

#include "engine/scene/component.hpp"

class MonoTray2;
class ProgressCraftingLiveOperation;
class ScrollView;

// The inside of the shed: all supplies of a season and how many the player has, a tab for each area and a shelf for
// each room. A supply lies on the first shelf that needs it. While the supply swap is open, it has the door to that.
class SharedCraftingInventory : public Component {
    REGISTERED_CLASS
public:
    static SharedCraftingInventory* Make(ProgressCraftingLiveOperation& op);
    SharedCraftingInventory* make(ProgressCraftingLiveOperation& op) { return init(op), this; }
    void init(ProgressCraftingLiveOperation& op, int32_t areaId = 0);  // shows that area's shelves, or the first one's
    Vec2 hiddenBelow() const;  // how much of its shelves lies beyond the lower edge

    void tapStarter() { createChicklets(0); }
    void tapPremium();
    void createChicklets(int32_t index);  // of the area
    void tapSwap();

    bool list(int32_t supply) { return _listed.insert(supply).second; }  // for the shelves; not twice

private:
    void makeTabs();

    // Authored.
    Ref<MonoTray2> _tray2, _tabs;
    Ref<ScrollView> _scroll;
    Ref<Object> _swap;

    Ref<ProgressCraftingLiveOperation> _op;
    std::set<int32_t> _listed;  // in the areas up to the one that is shown
    std::vector<bool> _areaNodesCrafted;
};

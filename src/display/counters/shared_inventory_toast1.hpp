#pragma once

#include "display/counters/shared_inventory.hpp"
#include "engine/motion/tween.hpp"

// The strip of counters at the top into which rewards fly: it shows those that a payout touches, as they were before,
// until the payout is on its way. Its template offers all counters that there can be.
class SharedInventoryToast1 : public Component {
    REGISTERED_CLASS
public:
    static SharedInventoryToast1* Make(const TabulonMLPtr& payout);

    void init(const TabulonMLPtr& payout);  // what the player has got already
    // The counters go up as soon as nothing is flying to them any more.
    void updateInventory();
    void clear();
    bool hasActiveInventory() const { return !_shown.empty(); }

    Tween animateDown(float duration, Action callback = {});
    Tween animateUp(float duration, Action callback = {});

private:
    void onDestroyed() override { release(); }
    void release();

    // Authored.
    Ref<Object> _container;  // slides between these two
    float _downEndPoint = 0, _upEndPoint = 200;

    std::vector<Ref<SharedInventory>> _shown;
    Action _pause;
};

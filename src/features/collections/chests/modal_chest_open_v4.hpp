#pragma once

#include "common/audio/clip_field.hpp"
#include "sync/conversion/modal_items_converted.hpp"

class CanvasGroup;
class Label;
class MLDisplay;
class PostGameChest;
class SharedInventoryToast1;

// Shows a conversion that has opened chests: one drops in and springs open, and what was in it flies to the counters.
// The server has paid it already. The back key does nothing.
class ModalChestOpenV4 : public ModalItemsConverted {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalChestOpenV4> initialization, const Text& key = "modal_chest_open");

    void initInfo(const TabulonMLPtr& payout, Action callback);
    using ModalItemsConverted::init;
    void init(const TypeRowPtr& group, int32_t itemsConverted, const TabulonMLPtr& itemsCharged,
              const TabulonMLPtr& itemsAcquired, Action callback) override;

    void make() override;
    void processInput() override {}
    void close() override;

private:
    void showRewards();
    void finish();

    // Authored.
    Ref<PostGameChest> _chestAnimation;
    Ref<CanvasGroup> _chestCanvasGroup, _rewardsCanvasGroup;
    Ref<MLDisplay> _rewardsDisplay;
    Ref<SharedInventoryToast1> _toast;
    Ref<Label> _chestAmountText;
    SoundClipPtr _chestBurstSFX, _rewardTweenSFX;

    TabulonMLPtr _payout = TabulonML::Make(List());
    size_t _chestCount = 0;  // one for each token of the payout
    Action _callback;
};

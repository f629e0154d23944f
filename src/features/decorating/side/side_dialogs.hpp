#pragma once

#include "features/decorating/tree/crafting_node.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"
#include "sync/conversion/modal_items_converted.hpp"

class Button;
class Image;
class Label;
class MLDisplay;
class ProgressCraftingLiveOperation;
class SharedCraftingInventory;
class ScrollView;
class SharedTimerDisplay;

// The player's supplies, room by room. It closes when the season ends.
class ModalVovudiVevovInventory : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(ProgressCraftingLiveOperation& op, Step<ModalVovudiVevovInventory> initialization = {},
                     const Text& prefabKey = "modal_vovudi_vevov_inventory");
    ModalVovudiVevovInventory* initialize(ProgressCraftingLiveOperation& op);
    void beginWith(const CraftingNode& area) { _areaId = area.nodeId(); }
    void make() override;
    void setIndicator(Vec2 position);  // of its list, from the lower end

private:
    Ref<SharedCraftingInventory> _sharedCraftingInventory;
    Ref<Object> _theresMoreArea;
    Ref<ProgressCraftingLiveOperation> _op;
    int32_t _areaId = 0;
};

// What the supplies that were left at a season's end have become.
class ModalVovudiVevovEndConversions : public ModalItemsConverted {
    REGISTERED_CLASS
public:
    void init(const TabulonMLPtr& payout, const TypeRowPtr& typeRow, Action callback,
              const ServerRequest* reply) override;
    void init(const TypeRowPtr& group, int32_t itemsConverted, const TabulonMLPtr& itemsCharged,
              const TabulonMLPtr& itemsAcquired, Action callback) override;
    void make() override;
    void tapOkay();
    void processInput() override { tapOkay(); }

private:
    Ref<MLDisplay> _payoutDisplay, _mlDisplay;  // the one that flies and the one that is filled, which may be the same
    Ref<Object> _mascotAnchor;
    Ref<Button> _button;
    Ref<Label> _itemCount;

    Action _callback;
};

// Presents a season that has begun, and leads into its dialog.
class ModalVovudiVevovIntroModal : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalVovudiVevovIntroModal> initialization, const Text& prefabKey);
    void make() override;
    void tapOpenVovudiVevov();

private:
    Ref<Image> _logo, _background;
    Ref<Object> _mascot;
    Ref<SharedTimerDisplay> _timer;

    Ref<ProgressCraftingLiveOperation> _op;
};

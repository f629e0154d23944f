#pragma once

#include "common/audio/clip_field.hpp"
#include "common/localization/text_localized.hpp"
#include "features/decorating/tree/crafting_node.hpp"
#include "framework/dialogs/mono_modal.hpp"

class Button;
class MLDisplay;
class ModalVovudiVevov;
class Particles;
class ProgressCraftingLiveOperation;
class SharedInventoryToast1;

// Celebrates a finished room or area. At first it leaves the view to that, under the decorating dialog's header; then
// it shows what was paid, and lets it fly to the counters on a tap.
class ModalNodeCompleted3 : public MonoModal {
    REGISTERED_CLASS
public:
    // `pause` runs when the rewards have landed, `callback` when all is over, a won look included.
    static void Make(ProgressCraftingLiveOperation& op, const CraftingNode& node, Action pause, Action callback,
                     Step<ModalNodeCompleted3> initialization, const Text& prefabKey);
    ModalNodeCompleted3* initialize(const CraftingNode& node, Action pause, Action callback);

    void tapCollect();
    void hurry();  // a tap beside the button: it has been seen before
    void processInput() override { tapCollect(); }
    void close() override;

private:
    void animateSetup();
    void returnHeader();
    void aToBTokens();
    void complete();

    TextLocalized _textTitle;
    SoundClipPtr _rewardEntranceSfx, _rewardSfx, _roomCompleteSfx;
    Ref<Object> _mascotAnchor, _hudParent;
    Ref<MLDisplay> _payoutDisplay;
    Ref<CanvasGroup> _rewardImageGroup, _buttonGroup, _titleGroup;
    Ref<Button> _buttonDone;
    Ref<SharedInventoryToast1> _inventoryToast;
    Ref<Particles> _rewardPop;

    Action _pause, _callback;
    TabulonMLPtr _payout;
    Ref<ModalVovudiVevov> _headerOwner;  // while its header is here
};

#pragma once

#include "data/ml/tabulon_ml.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Button;
class MLDisplay;
class SharedInventoryToast1;

// Shows the reward that a setting names, and lets it fly to the player's balances when he takes it. Nothing
// is paid here: the server has done so.
class ModalRewardDisplayMessage : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalRewardDisplayMessage> initialization, const Text& prefabKey);
    // Calls back when it closes, however that comes about.
    ModalRewardDisplayMessage& init(Action callback);

    int32_t getPayoutAmount() const;  // of the first thing in it
    void tapReward();
    void close() override;

private:
    void fly();
    void leave();

    // Authored.
    Ref<SharedInventoryToast1> _inventoryToast;  // the player's balances, at the top
    Ref<MLDisplay> _mlDisplay;                   // one item for each thing in the reward
    Ref<Button> _buttonSelect;
    int32_t _settingId = 0;

    Action _callback;
    TabulonMLPtr _payout;
};

#pragma once

#include "features/store/offers/shop_item.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class MLDisplay;
class ShopItemButtonMachine;

// Base of the dialogs that sell the Lantern Pass: one purchase at a time, and when what it paid is taken they close.
class ModalEnchantedPassSale : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    void make() override;

protected:
    ShopItemPtr offer(int32_t shopItem, ShopItemButtonMachine& button, MLDisplay& getNow);
    void buy(ShopItem& item, ShopItemButtonMachine& button);
    bool buying() const { return _buying; }
    bool hasPurchased = false;

private:
    void setButtonsInteractable(bool interactable);

    std::vector<Ref<ShopItemButtonMachine>> _buttons;
    bool _buying = false;
};

// The three lengths of the player's tier side by side.
class ModalEnchantedPassComparison : public ModalEnchantedPassSale {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalEnchantedPassComparison> initialization = {},
                     const Text& prefabKey = "modal_enchanted_pass_comparison");
    void make() override;

private:
    // Authored, the shortest first.
    std::vector<Ref<MLDisplay>> getNowDisplays, dailyDisplays;
    std::vector<Ref<ShopItemButtonMachine>> buyButtons;
};

// The longest one alone. It leads on to the first gift, or else to the shorter ones; to neither while it is being paid
// for.
class ModalEnchantedPassOffer : public ModalEnchantedPassSale {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalEnchantedPassOffer> initialization = {},
                     const Text& prefabKey = "modal_enchanted_pass_offer");
    void make() override;
    void close() override;
    void tapBuy() { buy(*shopItem, *shopItemMachine); }

private:
    // Authored.
    Ref<MLDisplay> getInstantlyML, totalRewardsML;
    std::vector<Ref<MLDisplay>> dailyRewardMLs;
    Ref<ShopItemButtonMachine> shopItemMachine;

    ShopItemPtr shopItem;
};

#pragma once

#include "features/store/offers/shop_item.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Button;
class CanvasGroup;
class ChickletSupplyItem;
class Label;
class MonoTray2;
class ShopConversionLiveOperation;

// One offer of the supply swap: several of one supply for one that is rarer, with what the player has of both.
class ChickletSupplySwap : public MonoChicklet {
    REGISTERED_CLASS
public:
    void init(const ShopItemPtr& offer);
    void tapSwap();

private:
    void update();
    void showSwap();

    // Authored.
    Ref<ChickletSupplyItem> _given, _taken;
    Ref<Label> _givenAmount, _takenAmount;
    Ref<Button> _button;
    Ref<CanvasGroup> _buttonLook;

    ShopItemPtr _offer;
};

// The supply swap: the offers of the week's swapping shop, first those for which he has supplies to spare. It closes
// when the week is over.
class ModalSupplySwap : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static ShopConversionLiveOperation* Running();  // none while it has nothing to offer
    static void Make();
    void make() override;

private:
    Ref<MonoTray2> _offers;  // authored
};

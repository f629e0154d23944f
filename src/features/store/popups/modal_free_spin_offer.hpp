#pragma once

#include "features/store/offers/shop_item.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Button;
class Label;

// For a player who wants a golden spin and has none: a pack of them for money, a free spin for a film if there is
// one, and the way to the shop. Its caller hears which it was, once.
class ModalFreeSpinOffer : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    // `notWatch`: he has not watched a film, whether he has bought or not. Either may be none.
    static ModalFreeSpinOffer* Make(Action notWatch, Action rewardWatch);

    void tapClose() { close(); }
    void tapPurchase();
    void tapMoreOffers();
    void onAdViewed();
    void close() override;

private:
    class Buyer;
    void setUp();
    void answer(Action& which);

    // Authored.
    Ref<Label> packAmount, packCost, savePercent;
    Ref<Object> adBox;
    int32_t adPlacementId = 0;
    Ref<Button> buttonPurchase;

    Action notWatch, rewardWatch;
    ShopItemPtr item;
    TypeRowPtr iap;
};

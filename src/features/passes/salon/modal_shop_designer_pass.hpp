#pragma once

#include "engine/template/template.hpp"
#include "features/store/dialogs/modal_shop_item1.hpp"

class MLDisplay;
class OfferView;

// Sells the Salon Pass, and beside it the bundle that its row names in "shop_item_bundle". It shows all that the two
// rows of the season pay.
class ModalShopDesignerPass : public ModalShopItem1 {
    REGISTERED_CLASS
public:
    static void setEventAcronym(const Text& acronym) { *EventAcronym = acronym; }  // of the season whose logo it wears

    void tapBuyBundleShopItem();

private:
    static constexpr size_t RowLimit = 6;
    static inline const PerWorld<Text> EventAcronym;

    void findAndDisplayShopItem() override;
    void findFeaturedEvent();
    void showSeason();
    void showRewards();
    void updateCountdown();

    // Authored.
    Ref<Label> _timerText;
    Ref<MLDisplay> _grid;
    TemplateRef _chickletReward, _chickletRewardCustomization;
    TemplateRef _chickletSpacer;  // fills up the row of looks, where there is room for a second
    Ref<OfferView> _bundleView;   // these two only with a bundle
    Ref<Button> _bundleButton;

    ShopItemPtr _bundleItem;
    int64_t _passEnd = 0;
};

#pragma once

#include "features/store/stockup/modal_shop_stockup1.hpp"

// Offers the first candidate of each place, whatever it covers.
class ModalShopStockupPowerup : public ModalShopStockup1 {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalShopStockupPowerup> initialization, const Text& prefabKey);

protected:
    ShopItemPtr findClosestItem(const Candidates& items) const override;
};

// Its candidates are the rows of "shop_items" whose "categories" name the "shop_category" of its data, with a "slot"
// and a "stockup_num" for their order. One that is sold out shows as such.
class ModalShopStockupPowerupsIAP : public ModalShopStockupPowerup {
    REGISTERED_CLASS
public:
    static bool HasLowPowerUps();

private:
    Candidates candidates(Slot slot) const override;
};

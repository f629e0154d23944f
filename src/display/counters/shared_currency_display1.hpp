#pragma once

#include "display/counters/shared_inventory_rows.hpp"

// The counter of a currency in the bars of the game: with the currency's own picture, a tap that tells what it is good
// for, and a plus that leads to the shop.
class SharedCurrencyDisplay1 : public SharedInventoryTabulonRow {
    REGISTERED_CLASS
public:
    void initialize() override;
    void tapShop();
    void tapCurrencyInfo();
    void hideShopButton();

    void setShopId(int32_t tab) { _shopId = tab; }

private:
    // Authored.
    int32_t _shopId = 0;  // the shop's tab; 0: the usual one
    Ref<Object> _shopButton;
};

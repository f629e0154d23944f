#pragma once

#include "display/counters/shared_inventory_rows.hpp"

// The counter of one currency or power-up in the bars of the game: with the thing's own picture, a tap that tells what
// it is good for, and a plus that leads to the shop. One that is to wait for flying rewards watches "local_currencies".
class SharedCurrencyDisplay1 : public SharedInventoryTabulonRow {
    REGISTERED_CLASS
public:
    void initialize() override;
    // Shows another thing from now on: this row, or the player's row that the first token names.
    void setTabulonRow(const TabulonRow& row);
    void setZML(const TabulonMLPtr& source);
    void resetInventoryDisplay();  // what it waited for is forgotten

    void tapShop();
    void tapStockup();
    void tapCurrencyInfo();
    void tapDescription();
    virtual void hideShopButton();

    void setShopId(int32_t tab) { _shopId = tab; }
    void setShopTemplateKey(const Text& key) { _shopTemplateKey = key; }
    Image* icon() const { return _icon.get(); }

private:
    Text tableName() const;
    void showPicture(const Text& picture);

    // Authored.
    Ref<Image> _glintIcon;
    int32_t _shopId = 0;    // the shop's tab; 0: the usual one
    Text _shopTemplateKey;  // of a dialog that sells just this
    Ref<Object> _shopButton;
};

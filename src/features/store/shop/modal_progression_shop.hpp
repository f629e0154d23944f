#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/template/template.hpp"
#include "features/store/offers/shop_item.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Label;
class MonoTray2;
class SharedCurrencyDisplay1;
class ShopTabLook;

// Perpetua's shop: the sales, and five tabs of goods. Its row in "prefabs" has an entry for each tab, "0" to "5", which
// names its offers and may hold "inventory_currency" (what he has of these goods), "purse_currency" (what he pays
// with), "tint" (of its tiles), "daily_shop_items" and "paired_shop_items". A tab that has nothing for this player is
// not there. The tiles do the selling.
class ModalProgressionShop : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(int32_t defaultTab, Step<ModalProgressionShop> initialization = {},
                     const Text& prefabKey = "modal_progression_shop");
    static inline const PerWorld<Event<>> OnProgressionShopOpen, OnProgressionShopClose;

    void initialize(int32_t defaultTab);
    void make() override;
    void close() override;

    void tapShopPage(int32_t tab);  // a number that is no tab's means the sales
    void showSale(int32_t shopItem);
    void tapOpenWebstore();
    void tapRestore();  // asks the store for what it has sold and the game has not paid out
    void handleItemsLoaded(std::vector<ShopItemPtr> items);  // other sales

private:
    class ParentState;
    class SalesState;
    class BingoTokensState;
    class PowerUpsState;
    class PinkTicketsState;
    class DaubHighlighterState;
    class ClubBallState;

    void onFrame() override;
    Map entry(int32_t tab) const;
    ShopTabLook& icon(int32_t tab) const;
    void hideEmptyTabs();
    void addTile(MonoTray2& tray, const ShopItemPtr& item, const Map& entry, const TemplateRef& look = {});
    void showBalance(const Map& entry);
    void setUpWebstoreButton();

    // Authored.
    Ref<ShopTabLook> _salesIcon, _bingoTokenIcon, _powerUpsIcon, _pinkTicketsIcon, _daubHighlighterIcon, _clubBallIcon;
    Ref<MonoTray2> _shopItemTray, _salesTray;
    Ref<Object> _salesScrollObject, _shopScrollObject, _nothingOnSale;
    TemplateRef _featuredChicklet, _bestValueChicklet, _dailyChicklet, _pairedShopDisplay;
    TemplateRef _enchantedPassSaleChicklet, _webstoreChicklet;
    Ref<SharedCurrencyDisplay1> _currencyDisplay, _purseDisplay;
    Ref<Object> _daubHighlighter, _powerUpInventory;
    Ref<Object> _restoreButton, _webstoreButton, _devWebstoreLabel;
    Ref<Label> _webstoreButtonLabel;
    SoundClipPtr _webStoreSound;

    std::vector<ShopItemPtr> _saleItems;
    int32_t _defaultTab = 0;
    bool _isSalesReady = false;
};

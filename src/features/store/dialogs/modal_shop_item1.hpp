#pragma once

#include "common/localization/text_localized.hpp"
#include "features/store/offers/shop_item.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Button;
class Image;
class SharedProgressBar;

// Offers one thing, shown by the OfferView beside it, with a countdown if that ends. Its row in "prefabs" names it:
// "shop_item", or the first that can be had of "sale_themes", "sale_ids", "shop_items" and "shop_categories". With
// nothing to offer it closes within `make`. It is the base of the dialogs of sales and passes.
class ModalShopItem1 : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalShopItem1> initialization, const Text& prefabKey);

    // For the set-up.
    void initCloseOnBuy(bool closes) { _shouldCloseAfterBuy = closes; }
    void setModalItemsReceivedEnabled(bool shown) { _disableMIR = !shown; }
    void setCloseAfterMIR(bool closes) { _shouldCloseAfterMIR = closes; }
    void setShopItem(int32_t id) { _shopItemId = id; }  // in place of what its row names
    Event<> onSuccessfulBuy;

    const ShopItemPtr& item() const { return _item; }  // or none
    void make() override;
    void close() override;
    void tapBuyShopItem();

protected:
    class StateLoading : public MonoState {};
    class StateReady : public MonoState {};

    virtual void findAndDisplayShopItem();
    void handleFoundShopItems(const std::vector<ShopItemPtr>& items);
    void displayShopItem();
    Map settings() const { return data().value_or(Map()); }
    bool buying() const { return _buyAttemptStarted; }
    void tryToBuy(const ShopItemPtr& item, Button& button);  // which is off meanwhile
    void closeForGood();                                     // there is nothing to buy any more, and he is told

    // Authored.
    Ref<Button> _button;
    Ref<Object> _mascotAnchor;
    Ref<Image> _logo;
    Text _mascotPath, _logoPath;

    ShopItemPtr _item;

private:
    void showEventArt();
    void showWords();
    void showDeveloperLabel();
    void startCountdown();
    void updateTimer();
    void buy(ShopItem& item);
    void onBuySuccess();
    void closeWhenBought();
    void readyToBuy();
    void setBuying(bool buying);

    // Authored.
    Ref<Label> _devShopItemId, _saleTimerText, _titleText, _mascotQuip;
    Ref<Object> _saleTimerParent;
    Ref<SharedProgressBar> _saleTimerBar;
    TextLocalized _textName, _textDescription;
    int32_t _timerSigFig = 4;
    bool _fallbackToSales = false;                                             // with nothing to offer, all sales open
    bool _premiumMilestone = false, _vovudiVevov = false, _storyBook = false;  // whose art it wears
    bool _shouldCloseAfterBuy = false, _shouldCloseAfterMIR = false, _disableMIR = false;

    std::optional<int32_t> _shopItemId;
    Ref<Button> _pressed;
    bool _buyAttemptStarted = false, _purchaseMade = false;
};

#pragma once

#include "engine/draw/sprite.hpp"
#include "features/store/offers/shop_item.hpp"
#include "framework/states/mono_state_machine.hpp"

class Button;
class Image;
class Label;
class MLDisplay;

// The button under an offer: it shows a price in money, a price in a currency, or "watch an ad". It never buys. Its
// owner hears `onBuy`, and says when a purchase begins and when it has come to its end.
class ShopItemButtonMachine : public MonoStateMachine {
    REGISTERED_CLASS
public:
    class StatePrice : public MonoState {};
    class StateString : public MonoState {};
    class StateDisplayML : public MonoState {};
    class StateAdView : public MonoState {};

    void setState(ShopItem::ItemType type);  // None changes nothing
    void setPrice(ShopItem& item);           // into the view that shows, also when it changes
    void setMLPriceDisplay(const TabulonMLPtr& cost);
    void setButtonText(const Text& text);
    void setInteractable(bool interactable);
    void setBuying(bool buying);  // off meanwhile, and when it takes longer it shows that it waits

    Event<> onBuy;
    void tapBuy() { onBuy(); }

private:
    void onCreated() override;
    void showWaiting(bool waiting);

    Ref<MLDisplay> mlPriceDisplay;
    Ref<Button> button;
    Ref<Label> priceText;
    Ref<Image> _face;  // if named, it shows the first picture for money and the second for all else
    SpritePtr _forMoney, _otherwise;
    Ref<Object> _waiting;

    Routine _waitingDue;
    ScopedConnection _newPrice;
};

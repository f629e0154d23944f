#pragma once

#include "engine/scene/component.hpp"
#include "features/store/offers/shop_item.hpp"

class Image;
class Label;
class MLDisplay;
class PolishingTextTween;
class ShopItemButtonMachine;

// The face of an offer, the same on a tile and in a dialog: what it is called, what it pays and what it costs. It
// stands beside the component that sells. A template names only what it has room for.
class OfferView : public Component {
    REGISTERED_CLASS
public:
    OfferView() : Component(Steps::None) {}
    void show(ShopItem& item);

private:
    void showDiscount(int32_t percent);
    void showInstalments(const ShopItem& item);

    Ref<Label> _name, _instalments;
    bool _namesTheme = true;  // a sale goes by the name of its theme
    Ref<Image> _payoutFlat;
    Ref<MLDisplay> _payout;
    Ref<PolishingTextTween> _discount;
    Ref<Object> _discountArea;
    Ref<ShopItemButtonMachine> _buyButtonMachine;
    ScopedConnection _newPayout;
};

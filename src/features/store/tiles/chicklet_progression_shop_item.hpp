#pragma once

#include "features/store/tiles/chicklet_shop_item1.hpp"
#include "framework/core/ticking_timer.hpp"

class Image;
class MLDisplay;

// A tile of the shop. It lays its payout out by how many things that holds, and wears the sash that its row's
// "featured" asks for.
class ChickletProgressionShopItem : public ChickletShopItem1 {
    REGISTERED_CLASS
public:
    void setTint(const Colour& tint);

protected:
    void setupChicklet() override;

private:
    void showPayout(const TabulonMLPtr& payout);

    Ref<MLDisplay> _onePayout, _twoPayout, _threePayout;
    Ref<MLDisplay> _top, _bottom;  // of more things: the tokens, and the rest
    Ref<Object> _mostPopularBanner, _bestValueBanner;
    Ref<Image> _tile;
};

// The tile of what can be had so often a day. While it is used up it counts down to the next claim of its row's
// "login_reward_group", and then claims that, which refills it.
class ChickletProgressionShopLoginItem : public ChickletProgressionShopItem {
    REGISTERED_CLASS
    void setupChicklet() override;
    void updateItemDisplay() override;
    void tick();

    TextLocalized _localizedLockedText{"shop_purchase_refresh"};  // authored, with its label

    TickingTimer _t;
    bool _claiming = false;
};

// The player's row for the gift that refills this offer, or none.
TabulonRowPtr refillOf(const ShopItem& item);

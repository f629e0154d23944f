#pragma once

#include "features/store/offers/shop_item.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/lists/mono_chicklet.hpp"

// The lobby's one place for an offer. Each candidate is a row of "prefabs": the template of an icon, and in its data
// the offers that it stands for. Of those that have one to be had, the one with the lowest priority shows.
class SharedProgressionLobbyLTO : public MonoStateMachine {
    REGISTERED_CLASS
public:
    static SharedProgressionLobbyLTO* Make();
    void setUpContent(const List& chickletObjects);  // by their keys; it waits for the sales

private:
    class StateEmpty : public MonoState {};
    class StateVisible : public MonoState {};

    struct PossibleIcon {
        TypeRowPtr templateRow;
        std::vector<ShopItemPtr> items;
        ShopItemPtr shopItem() const;  // the first that can be had, or none
    };

    void findOffers();
    void refreshIcon();

    Ref<Object> _iconParent;  // authored

    List _chickletObjects;
    std::vector<PossibleIcon> _possibleIcons;
    ShopItemPtr _shown;
    ScopedConnection _salesReady;
    TickingTimer _watch;
};

// That icon. A tap opens the dialog that its row's data names as "sale_modal".
class ChickletProgressionLobbyLTO : public MonoChicklet {
    REGISTERED_CLASS
public:
    void init(const TypeRow& row);
    void onClick();

private:
    Text _saleModalKey = "modal_limited_time_offer_progression_default";
};

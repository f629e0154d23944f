#pragma once

#include "features/liveops/rollcalls/roll_call_modal.hpp"
#include "features/store/offers/shop_item.hpp"

class Image;
class LiveOperation;
class ShopItemButtonMachine;

// The pop-up with which a roll call sells one offer of a list, each time the next that can be had. With none it closes
// at once. The roll call goes on when it has closed and the lobby has nothing left to show.
class ModalLimitedTimeOffer : public RollCallModal {
    REGISTERED_CLASS
public:
    // Of `payoutState`: for a few things, and for eight or more.
    class StateTrays : public MonoState {};
    class StateGrid : public MonoState {};

    static ModalLimitedTimeOffer* Make(Map data, RollCallDone done, Object* anchor);
    void init(const Map& data, Action done, Object* anchor) override;
    void make() override;

    void tapBuy();
    void close() override;
    void closeNoCallback();

private:
    void chooseData(const Map& data);
    ShopItemPtr nextOffer() const;
    void showOffer();

    // Authored.
    Ref<ShopItemButtonMachine> shopItemButton;
    Ref<Image> mascotAnchor;
    Ref<MonoStateMachine> payoutState;  // each of its objects holds a display of a payout
    Ref<Object> ornament1;

    ShopItemPtr item;
    Map dataDict;
    Ref<LiveOperation> op;
    Action callback;
    bool buying = false;
};

// For offers whose parts do all that there is to do, such as a film.
class ModalLTO : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalLTO> initialization, const Text& prefabKey) {
        MonoModal::Make<ModalLTO>(std::move(initialization), prefabKey);
    }
};

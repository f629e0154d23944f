/*
 * Opens a single shop offer for a roll call and sells it through `Checkout`. `init` picks the
 * item, fills the view and listens to the buy button and to changes of availability. From a tap
 * until the reward has been handed over `_buying` is set, which holds back further taps and keeps
 * the dialog open even if the item has just run out.
 */
#include "common/templates/templates.hpp"
#include "features/liveops/rollcalls/roll_call_modal.hpp"
#include "features/store/offers/checkout.hpp"
#include "features/store/offers/offer_view.hpp"
#include "features/store/offers/shop_data.hpp"
#include "features/store/offers/shop_item_button_machine.hpp"
#include "features/store/sales/sale_packages.hpp"
#include "framework/dialogs/modal_message.hpp"

// The small offer that a roll call opens: the first thing that the roll call's data names.
class ModalShopItem : public RollCallModal {
    REGISTERED_CLASS
public:
    static ModalShopItem* Make(Map data, RollCallDone done, Object* anchor) {
        Ref dialog = Helpers::Create<ModalShopItem>("modal/modalShopSingleOffer");
        // Without a dialog nothing would ever close, so the roll call is told at once that this
        // step is over.
        if (!dialog) done.call();
        if (dialog) dialog->init(data, done.call, anchor);
        if (dialog) dialog->make();
        return dialog.get();
    }

    void init(const Map& data, Action done, Object* anchor) override {
        RollCallModal::init(data, std::move(done), anchor);
        std::vector<ShopItemPtr> items = Helpers::ParseShopData(data);
        // Only the first item counts; a later one is not tried when the first is unavailable.
        // Leaving here means that `_item` stays null.
        if (items.empty() || !items.front()->available()) return closeNoAnimation();
        _item = items.front();
        _item->activateListeners();
        _item->onUpdateAvailablilty.add(this, &ModalShopItem::availabilityUpdated);
        object().get<OfferView>()->show(*_item);
        Text says = data.has("mascot_quip") ? data["mascot_quip"].text() : "quip_shop_01";
        _mascotQuip->setText(StringLocalized(says).value());
        _buyButtonMachine->onBuy.add(this, &ModalShopItem::tapBuy);
    }

private:
    void tapBuy() {
        if (_buying) return;
        if (!_item->available()) return closeForGood();
        setBuying(true);
        // Runs when the purchase fails or the reward has been handed over, and does nothing once
        // the dialog is gone.
        Action ended = whileAlive(this, [this] { setBuying(false); });
        auto bought = [self = Ref(this), ended](const TabulonMLPtr& reward, const ServerRequest& reply) {
            // Only the button's look is reset here. `_buying` stays true until `ended`, so a tap
            // in between still does nothing.
            if (self) self->_buyButtonMachine->setBuying(false);  // below what he has bought
            Checkout::handOver(reward, reply, ended, self && !self->_item->available() ? self : nullptr);
        };
        Checkout::buy(*_item, {}, bought, ended);
    }

    // The roll call goes on only when the player has taken what he has bought.
    void setBuying(bool buying) {
        _buying = buying;
        _buyButtonMachine->setBuying(buying);
        // Makes up for the availability change that was ignored during the purchase. An item that
        // can be bought again leaves the dialog open.
        if (!buying && !_item->available()) close();
    }
    void availabilityUpdated() {
        if (!_buying && !_item->available()) closeForGood();
    }
    void closeForGood() {
        // Keeps a second call from showing the message twice.
        if (closing()) return;
        close();
        ModalMessage::Make(SalePackages::SaleExpiredLocalized());
    }

    // Authored.
    Ref<ShopItemButtonMachine> _buyButtonMachine;
    Ref<Label> _mascotQuip;

    ShopItemPtr _item;
    bool _buying = false;
};

const ClassInfo ModalShopItem::info("ModalShopItem", &RollCallModal::info, makes<ModalShopItem>(),
                                    {field("_buyButtonMachine", &ModalShopItem::_buyButtonMachine),
                                     field("_mascotQuip", &ModalShopItem::_mascotQuip)},
                                    {}, {function("Make", &ModalShopItem::Make)});

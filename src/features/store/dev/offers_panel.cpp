/*
 * Lists sales and flat shop items as tiles in a gallery, where each can be bought on the spot.
 * `fill` collects the offers and `add` builds a tile, tying its button to the offer's availability
 * and to a purchase whose payout is then shown. The methods registered by name at the end work
 * apart from the tiles and call the store's claiming and restoring code directly.
 */
#include "common/rules/payouts.hpp"
#include "data/types/type_select.hpp"
#include "engine/draw/image.hpp"
#include "engine/text/label.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/store/offers/shop_item_button_machine.hpp"
#include "features/store/purchase/purchase_event_listener.hpp"
#include "features/store/sales/sale_packages.hpp"
#include "framework/dev/gallery/gallery.hpp"
#include "framework/screens/context.hpp"

namespace {
// The developer menu's shelf of all offers and sales, each with its real buy button.
class OffersShelf : public GalleryPart {
    REGISTERED_CLASS

    void fill() override {
        if (!Context::Get<SalePackages>()) return;
        for (const SalePackages::SalePtr& sale : SalePackages::salePackagesSorted())
            add(std::make_shared<ShopItem>(sale), "sale");
        for (TypeRow& row : TypeSelect::Select("shop_items"))
            if (row.getBool("active") && row.hasColumn("flat")) add(std::make_shared<ShopItem>(row.shared()), "item");
    }

    void add(const ShopItemPtr& offer, const std::string& kind) {
        // The callbacks below keep only a bare pointer to the offer, so this list has to own it. A
        // shared pointer inside the offer's own event would make the offer keep itself alive.
        _offers.push_back(offer);
        Object& tile = addItem(offer->name());
        // The kind keeps names apart when ids coincide: sale 7 becomes "sale7" and shop item 7
        // "item7".
        tile.setName(kind + std::to_string(offer->id()));
        tile.child("picture")->get<Image>()->setPicture(offer->picture());

        ShopItemButtonMachine* button = tile.child("buy")->get<ShopItemButtonMachine>();
        button->setState(offer->offeringType());
        button->setPrice(*offer);
        Action refresh =
            whileAlive(button, [button, item = offer.get()] { button->setInteractable(item->available()); });
        refresh();
        offer->activateListeners();
        offer->onUpdateAvailablilty.add(this, refresh);
        button->onBuy.add(this, [button, item = offer.get(), refresh] {
            // Off until the purchase ends. Success and failure both run `refresh`, which turns it
            // on again only if the offer is still available.
            button->setInteractable(false);
            item->buy(
                [refresh](const TabulonMLPtr& payout, const ServerRequest& reply) {
                    refresh();
                    ModalItemsReceived::Make(payout, {.req = &reply});
                },
                refresh);
        });
    }

    void claimInstalments() {
        SalePackages::SalePackageClaim(
            [](const ServerRequest& reply, Action next) {
                // `next` goes to the dialog as its `resumeUpdate` and is not called here.
                ModalItemsReceived::Make(Helpers::ServerRequestPayout(reply, "paid"), {.resumeUpdate = next});
            },
            {});
    }
    void recoverSales() {
        if (auto* listener = Context::Get<PurchaseEventListener>()) listener->restoreSalePackage();
    }
    void restorePurchases() { PurchaseEventListener::RestorePurchases(); }

    std::vector<ShopItemPtr> _offers;
};
const ClassInfo OffersShelf::info("OffersShelf", &GalleryPart::info, makes<OffersShelf>(), {},
                                  {method("claimInstalments", &OffersShelf::claimInstalments),
                                   method("recoverSales", &OffersShelf::recoverSales),
                                   method("restorePurchases", &OffersShelf::restorePurchases)});
}  // namespace

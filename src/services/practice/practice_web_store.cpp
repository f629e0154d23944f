#include "services/practice/practice_web_store.hpp"

#include "base/value/convert.hpp"
#include "engine/run/app_events.hpp"
#include "features/store/offers/shop_data.hpp"
#include "features/store/sales/sale.hpp"
#include "features/store/tiles/chicklet_shop_item1.hpp"
#include "features/store/web/chicklet_shop_webstore.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "net/commands/shop/purchases.hpp"
#include "services/practice/practice_receipt.hpp"
#include "services/practice/practice_sheets.hpp"

const ClassInfo ModalPracticeWebStore::info("ModalPracticeWebStore", &MonoModalAnimated::info,
                                            makes<ModalPracticeWebStore>(),
                                            {field("_shelf", &ModalPracticeWebStore::_shelf),
                                             field("_giftTile", &ModalPracticeWebStore::_giftTile),
                                             field("_price", &ModalPracticeWebStore::_price),
                                             field("_packed", &ModalPracticeWebStore::_packed)});

namespace {
// Makes a tile of the shop one of the web store's: what it holds is ordered here, not bought in the game.
class PracticeWebTile : public Component {
    REGISTERED_CLASS

    void tapOrder() {
        const ShopItemPtr& item = object().get<ChickletShopItem1>()->item();
        int32_t sale = item->sale() ? item->sale()->id() : 0;
        TypeRowPtr product = item->sale() ? item->sale()->product() : item->iap();
        Action packed = whileAlive(this, [this] { sayPacked(); });
        ModalPracticePurchase::Make(product->idText(), [product, sale, packed](bool paid) {
            if (!paid) return;
            Server::WebstoreOrder(product->id(), sale, PracticeReceipt::issue(product->idText()).write(),
                                  [packed](const ServerRequest& reply) { reply.wasSuccessful() ? packed() : void(); });
        });
    }
    void tapGift() {
        Server::WebstoreGift(whileAlive(this, [this](const ServerRequest& reply) {
            if (reply.wasSuccessful()) sayPacked();
        }));
    }
    void sayPacked() { object().getAbove<ModalPracticeWebStore>()->sayPacked(); }
};
const ClassInfo PracticeWebTile::info("PracticeWebTile", &Component::info, makes<PracticeWebTile>(), {},
                                      {method("tapOrder", &PracticeWebTile::tapOrder),
                                       method("tapGift", &PracticeWebTile::tapGift)});
}  // namespace

void ModalPracticeWebStore::Make() {
    MonoModal::Make<ModalPracticeWebStore>(
        [](ModalPracticeWebStore& page) {
            page.setLayer(ModalScreenTransition::topLayer());
            page.onClose.add([] { AppEvents::current().onFocus(true); });  // as when a browser's window goes
        },
        "modal_practice_web_store");
}

void ModalPracticeWebStore::make() {
    MonoModalAnimated::make();
    _giftTile.get()->copy(&_shelf->object()).get<ChickletShopWebstore>()->initialize();
    for (const ShopItemPtr& item : Helpers::ParseShopData1(data().value_or(Map())))
        _shelf->addDefaultChicklet<ChickletShopItem1>(
            [&](ChickletShopItem1& tile) { tile.initShopItem(item, type()); });
}

void ModalPracticeWebStore::sayPacked() {
    _price->setActive(false);
    _packed->setActive(true);
}

#include "services/practice/practice_web_store.hpp"

#include "base/value/contents.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "data/user/user.hpp"
#include "display/info/modal_currency_info.hpp"
#include "engine/files/settings.hpp"
#include "engine/motion/move.hpp"
#include "engine/run/app_events.hpp"
#include "engine/ui/button.hpp"
#include "features/store/info/modal_payout_info.hpp"
#include "features/store/offers/shop_data.hpp"
#include "features/store/sales/sale.hpp"
#include "features/store/tiles/chicklet_shop_item1.hpp"
#include "features/store/web/chicklet_shop_webstore.hpp"
#include "features/store/web/webstore.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/dialogs/modal_blocker.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/root/game.hpp"
#include "net/commands/shop/purchases.hpp"
#include "services/practice/practice_receipt.hpp"
#include "services/practice/practice_sheets.hpp"

const ClassInfo ModalPracticeWebStore::info(
    "ModalPracticeWebStore", &MonoModalAnimated::info, makes<ModalPracticeWebStore>(),
    {field("_shelf", &ModalPracticeWebStore::_shelf), field("_giftTile", &ModalPracticeWebStore::_giftTile),
     field("_price", &ModalPracticeWebStore::_price), field("_packed", &ModalPracticeWebStore::_packed)});

namespace {
constexpr const char* ordersKey = "practice_web_orders";

// What was paid for and has not reached the server yet, by its receipt. It outlasts the game.
Map paidOrders() {
    return mapIn(Json::read(Settings::current().text(ordersKey, "{}")));
}
void keepPaidOrders(const Map& orders) {
    Settings::current().set(ordersKey, Json::write(orders));
    Settings::current().flush();
}

// On the page, which covers what the game itself says.
void explain(const char* text) {
    ModalMessage::Make(StringLocalized(text),
                       [](ModalMessage& notice) { notice.setLayer(CanvasManager::Layer::TopMost); });
}

void placeOrder(const Text& receipt, const Value& order, const Action& packed = {}) {
    Server::WebstoreOrder(Convert::needInteger32(order["product"]), Convert::needInteger32(order["sale"]), receipt,
                          [receipt, packed](const ServerRequest& reply) {
                              Map left = paidOrders();
                              if (ServerBase::isJudged(reply) && left.remove(receipt)) keepPaidOrders(left);
                              if (packed) reply.wasSuccessful() ? packed() : explain("purchase_failed");
                          });
}

TypeRowPtr productOf(const ShopItem& item) {
    return item.sale() ? item.sale()->product() : item.iap();
}

// Makes a tile of the shop one of the web store's: what it holds is ordered here, not bought in the game.
class PracticeWebTile : public Component {
    REGISTERED_CLASS

    void tapOrder() {
        const ShopItemPtr& item = object().get<ChickletShopItem1>()->item();
        int32_t sale = item->sale() ? item->sale()->id() : 0;
        TypeRowPtr product = productOf(*item);
        Action packed = whileAlive(this, [this] { sayPacked(); });
        ModalPracticePurchase::Make(product->idText(), [product, sale, packed](bool paid) {
            if (!paid) return;
            Text receipt = PracticeReceipt::issue(product->idText()).write();
            Map orders = paidOrders();
            orders.set(receipt, Map{{"player", Game::Me()->id()}, {"product", product->id()}, {"sale", sale}});
            keepPaidOrders(orders);
            placeOrder(receipt, orders[receipt], packed);
        });
    }
    void tapGift() {
        Server::WebstoreGift(whileAlive(this, [this](const ServerRequest& reply) {
            if (reply.wasSuccessful()) return sayPacked();
            if (Webstore::giftIsReady()) explain("game_error");  // else an earlier tap has brought it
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
            page.onClose.add([] { AppEvents::current().onFocus(true); });  // as when a browser's window goes
        },
        "modal_practice_web_store");
}

void ModalPracticeWebStore::SendUnconfirmedOrders() {
    for (auto& [receipt, order] : paidOrders())
        if (Game::Me() && order["player"] == Game::Me()->id()) placeOrder(receipt, order);
}

void ModalPracticeWebStore::make() {
    MonoModalAnimated::make();
    Object& gift = _giftTile.get()->copy(&_shelf->object());
    gift.get<ChickletShopWebstore>()->initialize();
    restWhileAsked(*gift.child("collect")->get<Button>(), "WebstoreGift");
    for (const ShopItemPtr& item : Helpers::ParseShopData1(data().value_or(Map())))
        _shelf->addDefaultChicklet<ChickletShopItem1>([&](ChickletShopItem1& tile) {
            tile.initShopItem(item, type());
            auto* buy = tile.object().child("buy")->get<Button>();
            if (TypeRowPtr product = productOf(*item))
                restWhileAsked(*buy, "WebstoreOrder", {{"typeId", product->id()}});
        });
    OnModalOpen->add(this, [](MonoModal& opened) {  // what a tile tells of its goods, too
        if (!dynamic_cast<ModalPayoutInfo*>(&opened) && !dynamic_cast<ModalCurrencyInfo*>(&opened)) return;
        opened.setLayer(CanvasManager::Layer::TopMost);
        if (opened.blocker()) opened.blocker()->setBlockerBehindModal();
    });
}

void ModalPracticeWebStore::sayPacked() {
    _price->setActive(false);
    _packed->setActive(true);
    tween::punchScale(_packed, {0.1f, 0.1f}, 0.4);  // an order before this one may have put it there
}

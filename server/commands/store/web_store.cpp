#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/store/goods.hpp"
#include "server/commands/store/receipts.hpp"

// The web store. What it has sold or given waits in the player's rows of "_web_orders" until the game asks for it: a
// "product" of "iaps", perhaps with its "sale", or the free gift.
namespace {
TabulonRowPtr placeOrder(CommandCall& call) {
    TabulonRowSet& orders = *call.me()["_web_orders"];
    return orders.getOrCreate(static_cast<int64_t>(orders.count()) + 1);
}

// The page where the player has paid sends these two.
void sellOnTheWeb(CommandCall& call) {
    TypeRowPtr product = call.needRow("iaps", "typeId");
    Receipts::redeem(call, *product);
    Goods::noteOffer(call, *placeOrder(call), *product,
                     Goods::saleOf(call, product->id(), call.number("salePackageId")));
}

void giveOnTheWeb(CommandCall& call) {
    TabulonRowPtr mine = call.me().personal();
    call.need(mine->getLong("next_webstore_free_claim") < call.now);
    mine->set("next_webstore_free_claim", (call.today() + 1) * 86400);
    placeOrder(call)->set("gift", 1);
}

// False while there is no such product. An order of an older server may name no sale.
bool handOverOrder(CommandCall& call, TabulonRow& order) {
    if (order.getBool("gift")) return call.reward(Helpers::settingString("webstore_gift", "[]")), true;
    TypeRowPtr product = TypeSelect::Select("iaps", order.getInt("product"));
    if (!product) return false;
    if (order.getLong("sale") == 0) order.set("sale", Goods::saleOf(call, product->id()));
    Goods::sell(call, product, &order);
    return true;
}

void deliverWebOrders(CommandCall& call) {
    TabulonMLPtr paid = TabulonML::Make(List());
    for (TabulonRow& order : call.me()["_web_orders"]) {
        call.reply.set("payout", List());
        if (order.getBool("delivered") || !handOverOrder(call, order)) continue;
        order.set("delivered", call.now);
        paid->merge(TabulonML::Make(call.reply["payout"]));
    }
    call.reply.remove("payout");
    if (!paid->tokens().empty()) call.reply.set("paid", paid->asArray());
}

const Command webStoreCommands[] = {
    {"WebstoreOrder", sellOnTheWeb},
    {"WebstoreGift", giveOnTheWeb},
    {"WebstoreCheckForPurchase", deliverWebOrders},
};
}  // namespace

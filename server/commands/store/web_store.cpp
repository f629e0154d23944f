#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/store/goods.hpp"

// What a web store has sold waits in the player's rows of "_web_orders", each with its "product" in "iaps", until the
// game asks for it. The practice server has no such store of its own, and no command writes these rows.
namespace {
void deliverWebOrders(CommandCall& call) {
    TabulonMLPtr paid = TabulonML::Make(List());
    for (TabulonRow& order : call.me()["_web_orders"]) {
        TypeRowPtr product = TypeSelect::Select("iaps", order.getInt("product"));
        if (!product || order.getBool("delivered")) continue;
        order.set("delivered", call.now);
        Goods::handOver(call, *product);
        Goods::openPass(call, *product);
        paid->merge(product->getZML("payout"));
    }
    if (!paid->tokens().empty()) call.reply.set("paid", paid->asArray());
}

const Command webStoreCommand("WebstoreCheckForPurchase", deliverWebOrders);
}  // namespace

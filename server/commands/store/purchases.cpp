#include "data/types/type_select.hpp"
#include "features/store/offers/shop_item.hpp"
#include "server/commands/command.hpp"
#include "server/commands/hearing.hpp"
#include "server/commands/store/goods.hpp"
#include "server/commands/store/purchased.hpp"
#include "server/commands/store/receipts.hpp"

// Purchases for money. Whether something may be bought is judged before the player pays, and noted in a log: one row of
// "_purchases" for each product. After that a true receipt is always honoured, however late it comes.
namespace {
// The offer that sells this product, the named one if there is a name; 0 when none is on sale.
int32_t offerOf(CommandCall& call, const TypeRow& product, int64_t named) {
    for (TypeRow& item : TypeSelect::Select("shop_items"))
        if (item.getInt("iap") == product.id() && (named == 0 || item.id() == named) && Goods::onSale(call, item))
            return item.id();
    return 0;
}

void initiate(CommandCall& call) {
    TypeRowPtr product = call.needRow("iaps", "typeId");
    call.need(product->getBool("active") && Goods::passCanBeOpened(call, *product));

    Value wish = call.json("params");
    int64_t sale = 0, item = 0;
    if (product->getBool("sale_package")) {
        sale = wish["salePackageId"].integer();
        std::optional<Map> offered = Goods::availableSale(call, sale);
        call.need(offered && (*offered)["pricing"].text() == "IAP" && (*offered)["cost"].integer() == product->id());
    } else {
        item = offerOf(call, *product, wish["shopItemId"].integer());
        call.need(item != 0);
    }

    TabulonRowPtr log = call.me()["_purchases"]->getOrCreate(product->id());
    log->set("log", log->getInt("log") + 1);
    log->set("open", 1);
    log->set("sale", sale);
    log->set("item", item);
    call.reply.set("logId", log->getInt("log"));
}

void abortPurchase(CommandCall& call) {
    TabulonRowPtr log = call.me()["_purchases"]->get(call.needRow("iaps", "typeId")->id());
    call.need(log && log->getBool("open") && log->getInt("log") == call.number("logId"));
    log->set("open", 0);
}

// A store may report a failure and take the money after all, so the log names its sale until that is handed over. A
// sale that no log names stays bought but unused, until the game asks to recover it.
void payOut(CommandCall& call) {
    TypeRowPtr product = call.needRow("iaps", "typeId");
    Receipts::redeem(call, *product);
    TabulonRowPtr bought = call.me()["iaps"]->getOrCreate(product->id());
    bought->set("buys", bought->getInt("buys") + 1);
    announce(call, Purchased{product});

    TabulonRowPtr log = call.me()["_purchases"]->getOrCreate(product->id());
    bool logged = log->getBool("open");
    log->set("open", 0);
    if (product->getBool("sale_package")) {
        if (!Goods::handOverSale(call, log->getInt("sale"))) return;
        log->set("sale", 0);
    } else {
        if (int32_t item = logged ? log->getInt("item") : offerOf(call, *product, 0)) Goods::countPurchase(call, item);
        Goods::handOver(call, *product);
        Goods::openPass(call, *product);
    }
    bought->set("uses", bought->getInt("uses") + 1);
}

const Command purchaseCommands[] = {
    {"IAPInitiate", initiate}, {"IAPAbort", abortPurchase},  {"IAPProcess2", payOut},
    {"IAPRestore", payOut},    {"IAPRestoreNative", payOut},
};
}  // namespace

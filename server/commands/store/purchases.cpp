#include "base/value/convert.hpp"
#include "data/types/type_select.hpp"
#include "features/store/offers/shop_item.hpp"
#include "net/wire/paid_out.hpp"
#include "server/commands/command.hpp"
#include "server/commands/hearing.hpp"
#include "server/commands/passes/unclaimed.hpp"
#include "server/commands/settling.hpp"
#include "server/commands/store/goods.hpp"
#include "server/commands/store/purchased.hpp"
#include "server/commands/store/receipts.hpp"

// Purchases for money. Whether something may be bought is judged before the player pays, and noted in a log: a row of
// "_purchases" for each purchase that was begun. After that a true receipt is always honoured, however late it comes.
namespace {
// The offer that sells this product, the named one if there is a name; 0 when he can have none.
int32_t offerOf(CommandCall& call, const TypeRow& product, int64_t named = 0) {
    for (TypeRow& item : TypeSelect::Select("shop_items"))
        if (item.getInt("iap") == product.id() && (named == 0 || item.id() == named) && Goods::onSale(call, item))
            return item.id();
    return 0;
}

void initiate(CommandCall& call) {
    TypeRowPtr product = call.needRow("iaps", "typeId");
    call.need(product->getBool("active"));
    call.needHimHere();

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

    auto logId = static_cast<int64_t>(call.me()["_purchases"]->max("log")) + 1;
    TabulonRowPtr log = call.me()["_purchases"]->getOrCreate(logId);
    Goods::noteOffer(call, *log, *product, sale);
    log->set("open", 1);
    log->set("item", item);
    call.reply.set("logId", logId);
}

bool isUnpaid(const TabulonRow& log, const TypeRow& product) {
    return log.getInt("product") == product.id() && !log.getBool("paid");
}

void abortPurchase(CommandCall& call) {
    TypeRowPtr product = call.needRow("iaps", "typeId");
    TabulonRowPtr log = call.me()["_purchases"]->get(call.number("logId"));
    call.need(log && isUnpaid(*log, *product) && log->getBool("open"));
    log->set("open", 0);
}

// Which purchase a payment is for, or none. A store that brings one later names no log: then it is the newest. One that
// was broken off comes last, but a store may report a failure and take the money after all.
TabulonRowPtr logOf(CommandCall& call, const TypeRow& product) {
    TabulonRowPtr named = call.me()["_purchases"]->get(call.number("logId")), found;
    if (named && isUnpaid(*named, product)) return named;
    auto rank = [](const TabulonRow& log) { return std::pair(log.getBool("open"), log.getInt("log")); };
    for (TabulonRow& log : call.me()["_purchases"])
        if (isUnpaid(log, product) && (!found || rank(log) > rank(*found))) found = log.shared_from_this();
    return found;
}

void payOut(CommandCall& call, const TypeRowPtr& product) {
    TabulonRowPtr log = logOf(call, *product);
    if (log) log->set("paid", 1);
    int32_t item = log ? log->getInt("item") : offerOf(call, *product);
    Goods::sell(call, product, log.get());
    if (item != 0) Goods::countPurchase(call, item);
}

// It waits in his rows, and his next lobby tells him. He may be playing elsewhere, so it is now for him, and not when
// the other one has asked.
void payOutTo(int64_t buyer, CommandCall& call, const TypeRowPtr& product) {
    call.store.clock.look();
    PlayerWorld world(call.definitions, call.store.objects, buyer);
    CommandCall his{call.parameters, world, call.store, call.definitions, call.store.clock.latest()};
    Settling::run(his, Settling::all());
    payOut(his, product);
    Unclaimed::tellLater(his, paidOut(his.reply));
    world.save();
    call.pushes.insert(call.pushes.end(), his.pushes.begin(), his.pushes.end());
    for (int64_t changed : world.takeChanged()) call.wake(changed);
}

// A store may take the money days later. The buyer gets it then too, whoever plays on his device; only when he has
// deleted his account it goes to who does.
void redeem(CommandCall& call) {
    TypeRowPtr product = call.needRow("iaps", "typeId");
    Receipts::redeem(call, *product);
    int64_t buyer = call.number("buyer");
    bool isOther = buyer != call.player() && call.store.accounts.exists(buyer);
    isOther ? payOutTo(buyer, call, product) : payOut(call, product);
}

const Command purchaseCommands[] = {
    {"IAPInitiate", initiate}, {"IAPAbort", abortPurchase},  {"IAPProcess2", redeem},
    {"IAPRestore", redeem},    {"IAPRestoreNative", redeem},
};
}  // namespace

void Goods::noteOffer(CommandCall& call, TabulonRow& order, const TypeRow& product, int64_t sale) {
    order.set("product", product.id());
    order.set("sale", sale);
    order.set("season", seasonOf(call, product));
    order.set("days", product.getInt("days"));
    const Value& package = call.definitions.rows("_sale_packages")[std::to_string(sale)];
    if (package.none()) return order.set("payout", product.getRaw("payout"));
    for (const char* column : {"payout", "claim_count", "claim_frequency"}) order.set(column, package[column]);
}

Text Goods::promisedIn(const TabulonRow& row) {
    return Convert::text(row.nativeData()["payout"]);  // of a missing column a row says 0
}

void Goods::sell(CommandCall& call, const TypeRowPtr& product, const TabulonRow* order) {
    TabulonRowPtr bought = call.me()["iaps"]->getOrCreate(product->id());
    bought->set("buys", bought->getInt("buys") + 1);
    announce(call, Purchased{product});

    int64_t season = order ? order->getLong("season") : 0;
    bool isOver = season != 0 && season != seasonOf(call, *product);
    if (product->getBool("sale_package")) {
        if (!handOverSale(call, order ? order->getLong("sale") : 0, order)) return;
    } else if (product->hasColumn("instead") && (isOver || offerOf(call, *product) == 0)) {
        call.reward(product->getRaw("instead"));
    } else {
        handOver(call, *product, order ? promisedIn(*order) : Text());
        openPass(call, *product, order);
    }
    bought->set("uses", bought->getInt("uses") + 1);
}

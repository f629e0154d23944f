#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "features/store/sales/sale_packages.hpp"
#include "server/commands/command.hpp"
#include "server/commands/passes/unclaimed.hpp"
#include "server/commands/settling.hpp"
#include "server/commands/store/goods.hpp"
#include "server/definitions/schedule.hpp"

// The table "_sale_packages". A row with a "week" is on offer while the thread of sales has that type; the others
// always are, unless they are closed by an "active" of 0.
namespace {
constexpr int64_t salesThread = 4;

const Value& saleRow(CommandCall& call, int64_t id) {
    return call.definitions.rows("_sale_packages")[std::to_string(id)];
}

// What each of his instalments brings: what he was sold, whatever has become of the sale since.
Value instalmentOf(CommandCall& call, const TabulonRow& mine) {
    Text sold = Goods::promisedIn(mine);
    return sold.empty() ? saleRow(call, mine.getInt("type"))["payout"] : Value(sold);
}

// Instalments lapse when their time is over. Those that he has not fetched by then were paid for, and wait for him.
const Settling lapsedInstalments("instalments", [](CommandCall& call, Elapsed) {
    for (TabulonRow& mine : call.me()["sale_packages"]) {
        int32_t total = mine.getInt("total_claims"), missed = total - mine.getInt("claims");
        if (missed <= 0 || call.now < mine.getLong("buy_time") + total * mine.getLong("claim_frequency")) continue;
        Unclaimed::layBy(call, *Unclaimed::sumOf(instalmentOf(call, mine), missed));
        mine.set("claims", total);
    }
});

void listSales(CommandCall& call) {
    List all;
    for (const Map& sale : Goods::sales(call)) all.add(sale);
    call.reply.set("sales", all);
}

void buySale(CommandCall& call) {
    int64_t id = call.number("salePackageId");
    std::optional<Map> sale = Goods::availableSale(call, id);
    call.need(sale && (*sale)["pricing"].text() != "IAP");
    call.need(call.charge((*sale)["cost"]), Goods::cannotAfford);
    Goods::handOverSale(call, id);
}

void claimInstalment(CommandCall& call) {
    TabulonRowPtr mine = call.me()["sale_packages"]->get(call.number("salePackageId"));
    call.need(mine && SalePackages::SalePackageClaim::isDue(*mine));
    int32_t missed = 0;  // they come together
    for (; SalePackages::SalePackageClaim::isDue(*mine); ++missed) mine->set("claims", mine->getInt("claims") + 1);
    call.reward(Unclaimed::sumOf(instalmentOf(call, *mine), missed)->asArray());
    call.reply.set("paid", Value(call.reply["payout"]));
    const Value& sale = saleRow(call, mine->getInt("type"));
    if (sale["pricing"].text() == "IAP") call.reply.set("product", sale["cost"]);
    call.reply.set("day", mine->getInt("claims"));
    call.reply.set("days", mine->getInt("total_claims"));
}

// One for each call.
void recoverSale(CommandCall& call) {
    for (TabulonRow& bought : call.me()["iaps"]) {
        int64_t sale = bought.getInt("uses") < bought.getInt("buys") ? Goods::saleOf(call, bought.getInt("type")) : 0;
        if (sale == 0) continue;
        bought.set("uses", bought.getInt("uses") + 1);
        Goods::handOverSale(call, sale);
        return call.reply.set("payout", Json::write(call.reply["payout"]));
    }
    call.refuse();
}

const Command saleCommands[] = {
    {"SalePackagesGet", listSales},
    {"SalePackagesBuy", buySale},
    {"SalePackagesClaim", claimInstalment},
    {"SalePackagesRecover", recoverSale},
};
}  // namespace

std::vector<Map> Goods::sales(CommandCall& call) {
    Value week = Timetable::current(call.definitions, salesThread, call.now);
    std::vector<Map> found;
    for (auto& [id, row] : call.definitions.rows("_sale_packages")) {
        bool standing = row["week"].none();
        if (row["active"].integer(1) == 0 || (!standing && row["week"] != week["type_id"])) continue;
        found.push_back(row.ifMap()->copy());
        found.back().set("start_time", standing ? Value(0) : week["start_time"]);
        found.back().set("end_time", standing ? Value(-1) : week["end_time"]);
    }
    return found;
}

std::optional<Map> Goods::availableSale(CommandCall& call, int64_t id) {
    for (const Map& sale : sales(call))
        if (sale["id"].integer() == id && SalePackage(sale.copy()).active()) return sale;
    return {};
}

int64_t Goods::saleOf(CommandCall& call, int64_t product, int64_t named) {
    int64_t first = 0;
    for (auto& [key, sale] : call.definitions.rows("_sale_packages")) {
        int64_t id = sale["id"].integer();
        if (sale["pricing"].text() != "IAP" || sale["cost"].integer() != product) continue;
        if (id == named) return id;
        if (first == 0) first = id;
    }
    return first;
}

bool Goods::handOverSale(CommandCall& call, int64_t id, const TabulonRow* order) {
    const Value& now = saleRow(call, id);
    if (now.none()) return false;
    const Value sale = order && !promisedIn(*order).empty() ? Value(order->nativeData()) : now;
    TabulonRowPtr mine = call.me()["sale_packages"]->getOrCreate(id);
    mine->set("buys", mine->getInt("buys") + 1);
    int64_t count = sale["claim_count"].integer(1), frequency = sale["claim_frequency"].integer();
    int32_t left = mine->getInt("total_claims") - mine->getInt("claims");
    bool isTheSame =
        mine->getLong("claim_frequency") == frequency && promisedIn(*mine) == Convert::text(sale["payout"]);
    // A payment can come while the instalments of another still run: then its own follow those. When the makers have
    // changed them since, he gets those that are left at once.
    if (isTheSame && call.now < mine->getLong("buy_time") + mine->getInt("total_claims") * frequency) {
        mine->set("total_claims", mine->getInt("total_claims") + count);
    } else {
        if (left > 0) Unclaimed::layBy(call, *Unclaimed::sumOf(instalmentOf(call, *mine), left));
        // A day's instalment is there from its midnight on: who looks in earlier tomorrow than today has it, too.
        mine->set("buy_time", count > 1 && frequency > 0 ? call.now - call.now % frequency : call.now);
        mine->set("total_claims", count);
        mine->set("claim_frequency", frequency);
        mine->set("claims", 0);
        mine->set("payout", sale["payout"]);
    }
    mine->set("claims", mine->getInt("claims") + 1);
    call.reward(sale["payout"]);
    return true;
}

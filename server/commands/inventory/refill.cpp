#include "base/value/json.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/settling.hpp"

// A currency with a "sync_frequency" gains its "sync_amount" so often, up to "sync_max". The time in which the purse
// was full does not count. When that last was is kept from the device, whose row would otherwise change with every
// post.
namespace {
template <class Visit>
void forEachRefill(CommandCall& call, Visit visit) {
    for (TabulonRow& purse : call.me()["currencies"])
        if (purse.getInt("sync_frequency") > 0) visit(purse, *call.me()["_refills"]->getOrCreateKey(purse.rowKey()));
}

// What a round that is cut off will give back. While he plays, his posts come every few seconds.
int64_t parkedStake(CommandCall& call, const TabulonRow& purse, Elapsed time) {
    constexpr int64_t playing = 60;
    Value stake = Json::read(call.me().personal()->getString("game_restore_payout"));
    int64_t parked = 0;
    if (time.until - time.from > playing && stake.ifList())
        for (const Value& token : *stake.ifList())
            if (token["rowSet"].text() == "currencies" && token["rowKey"].text() == purse.rowKey())
                parked += token["target"].integer();
    return parked;
}

const Settling noteFullPurses("refill", [](CommandCall& call, Elapsed time) {
    forEachRefill(call, [&](TabulonRow& purse, TabulonRow& noted) {
        int64_t has = purse.getLong("amount") + parkedStake(call, purse, time);
        if (has >= purse.getLong("sync_max") || noted.getLong("full_at") == 0) noted.set("full_at", call.now);
    });
});

void refill(CommandCall& call) {
    forEachRefill(call, [&](TabulonRow& purse, TabulonRow& noted) {
        int64_t amount = purse.getLong("amount"), most = purse.getLong("sync_max"),
                every = purse.getInt("sync_frequency");
        if (amount >= most) return;
        int64_t since = std::max(purse.getLong("sync_last"), noted.getLong("full_at"));
        int64_t steps = std::max<int64_t>(0, call.now - since) / every;
        purse.set("amount", std::min(most, amount + steps * purse.getInt("sync_amount")));
        purse.set("sync_last", since + steps * every);
    });
}

const Command refillCommand("CurrencySync", refill);
}  // namespace

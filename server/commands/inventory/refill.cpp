#include "base/value/json.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/round/open_round.hpp"
#include "server/commands/settling.hpp"

// A currency with a "sync_frequency" gains its "sync_amount" so often, up to "sync_max". The time in which the purse
// was full does not count. When that last was is kept from the device, whose row would otherwise change with every
// post.
namespace {
// What a round that another start of the game has cut off will give back.
int64_t stakeOnTheWay(CommandCall& call, const TabulonRow& purse) {
    std::optional<OpenRound> round = OpenRound::of(call);
    if (!round || round->session >= call.session) return 0;
    int64_t stake = 0;
    if (Value rule = Json::read(call.me().personal()->getString("game_restore_payout")); rule.ifList())
        for (const Value& token : *rule.ifList())
            if (token["rowSet"].text() == "currencies" && token["rowKey"].text() == purse.rowKey())
                stake += token["target"].integer();
    return stake;
}

void refill(CommandCall& call, TabulonRow& purse) {
    int64_t amount = purse.getLong("amount"), most = purse.getLong("sync_max"), every = purse.getInt("sync_frequency");
    TabulonRow& noted = *call.me()["_refills"]->getOrCreateKey(purse.rowKey());
    if (amount + stakeOnTheWay(call, purse) >= most || noted.getLong("full_at") == 0) noted.set("full_at", call.now);
    if (amount >= most) return;
    int64_t since = std::max(purse.getLong("sync_last"), noted.getLong("full_at"));
    int64_t steps = std::max<int64_t>(0, call.now - since) / every;
    purse.set("amount", std::min(most, amount + steps * purse.getInt("sync_amount")));
    purse.set("sync_last", since + steps * every);
}

// Before anything is paid, which might leave no room for it, and before he hears that he cannot afford a round.
const Settling refillPurses("refill", [](CommandCall& call, Elapsed) {
    for (TabulonRow& purse : call.me()["currencies"])
        if (purse.getInt("sync_frequency") > 0) refill(call, purse);
});

// The post alone has brought what was due.
const Command refillCommand("CurrencySync", [](CommandCall&) {});
}  // namespace

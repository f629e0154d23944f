#include "server/commands/passes/unclaimed.hpp"

#include "base/value/json.hpp"
#include "server/commands/command.hpp"

namespace {
constexpr int32_t onlyRow = 1;

TabulonRowSet& laidBy(CommandCall& call) {
    return *call.me()["unclaimed_rewards"];
}

List payoutOf(const TabulonRow& row) {
    return *Json::read(row.getString("payout").view()).ifList();
}

void handOver(CommandCall& call) {
    TabulonRowPtr mine = laidBy(call).get(onlyRow);
    call.need(mine != nullptr);
    laidBy(call).delete_(mine.get());
    call.reward(payoutOf(*mine));
}
const Command claimSeasonRewards("SeasonRewardsClaim", handOver);
}  // namespace

TabulonMLPtr Unclaimed::sumOf(const Value& payout, int32_t times) {
    TabulonMLPtr sum = TabulonML::Make(List());
    for (int32_t i = 0; i < times; ++i) sum->merge(TabulonML::Make(payout));
    return sum;
}

// Only what adds to his things: a level that was reached is no news in the next season. And what depended on the old
// one is settled now.
void Unclaimed::layBy(CommandCall& call, TabulonML& payout) {
    List gains;
    const Value tokens = payout.asArray();
    for (const Value& token : *tokens.ifList())
        if (token["operator"].text() == "+=") {
            Map gain = token.ifMap()->copy();
            gain.remove("req");
            gains.add(gain);
        }
    if (gains.empty()) return;
    TabulonRowPtr before = laidBy(call).get(onlyRow);
    TabulonMLPtr due = TabulonML::Make(before ? payoutOf(*before) : List());
    due->merge(TabulonML::Make(Value(gains)));
    laidBy(call).getOrCreate(onlyRow)->set("payout", Json::write(due->asArray()));
}

void Unclaimed::payInTime(CommandCall& call, int32_t currency) {
    TabulonRowPtr mine = laidBy(call).get(onlyRow);
    if (!mine) return;
    List counted, kept;
    for (const Value& token : payoutOf(*mine)) {
        bool isIt = token["rowSet"].text() == "currencies" && token["rowKey"].text() == std::to_string(currency);
        (isIt ? counted : kept).add(token);
    }
    if (counted.empty()) return;
    kept.empty() ? laidBy(call).delete_(mine.get()) : mine->set("payout", Json::write(kept));
    call.pay(counted);
}

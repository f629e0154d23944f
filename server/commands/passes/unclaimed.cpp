#include "server/commands/passes/unclaimed.hpp"

#include "base/value/json.hpp"
#include "server/commands/command.hpp"

namespace {
constexpr int32_t due = 1, paidUnseen = 2;  // the rows

TabulonRowSet& laidBy(CommandCall& call) {
    return *call.me()["unclaimed_rewards"];
}

List payoutOf(const TabulonRow& row) {
    return *Json::read(row.getString("payout").view()).ifList();
}

void add(CommandCall& call, int32_t which, const List& gains) {
    TabulonRowPtr before = laidBy(call).get(which);
    TabulonMLPtr sum = TabulonML::Make(before ? payoutOf(*before) : List());
    sum->merge(TabulonML::Make(Value(gains)));
    laidBy(call).getOrCreate(which)->set("payout", Json::write(sum->asArray()));
}

List take(CommandCall& call, int32_t which) {
    TabulonRowPtr mine = laidBy(call).get(which);
    if (!mine) return {};
    laidBy(call).delete_(mine.get());
    return payoutOf(*mine);
}

void handOver(CommandCall& call) {
    call.need(laidBy(call).count() > 0);
    call.reward(take(call, due));
    List all = call.reply["payout"].ifList()->copy();
    for (const Value& token : take(call, paidUnseen)) all.add(token);
    call.reply.set("payout", all);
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
    if (!gains.empty()) add(call, due, gains);
}

void Unclaimed::tellLater(CommandCall& call, const List& paid) {
    if (!paid.empty()) add(call, paidUnseen, paid);
}

void Unclaimed::payInTime(CommandCall& call, int32_t currency) {
    TabulonRowPtr mine = laidBy(call).get(due);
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

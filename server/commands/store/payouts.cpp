#include "base/value/contents.hpp"
#include "base/value/json.hpp"
#include "data/ml/leaves/things.hpp"
#include "data/types/type_select.hpp"
#include "features/store/payouts/exchanges.hpp"
#include "features/store/payouts/payouts_milestones.hpp"
#include "features/store/payouts/payouts_random.hpp"
#include "features/store/payouts/payouts_timed.hpp"
#include "server/commands/command.hpp"
#include "server/commands/hearing.hpp"

namespace {
// Pays it, and adds it to the reply's "payout". What a pool gives is named there in the place of the pool.
void handOut(CommandCall& call, const TypeRow& row) {
    List told = listIn(call.reply["payout"]);
    for (const Value& token : row.getJsonList("payout_ml").value_or(List()))
        if (token["type"].text() != "payouts_random") told.add(token);
    call.reply.set("payout", told);
    call.pay(row.getRaw("payout_ml"));
}

void claimMilestones(CommandCall& call) {
    PayoutsMilestones track(call.needRow("payouts_milestones", "payoutMilestonesId")->id());
    call.need(track.claimable());
    int32_t last = 0;
    for (auto& milestone : track.milestones()) {
        if (milestone->claimed() || milestone->target() > call.number("claimTarget")) continue;
        call.need(milestone->claimable());
        last = milestone->target();
        handOut(call, *milestone->typeRow());
    }
    call.need(last > 0);
    track.tabulonRow()->set("last_claim_target", last);
}

void claimTimed(CommandCall& call) {
    PayoutsTimed gift(call.needRow("payouts_timed", "payoutTimedId")->id());
    call.need(gift.claimable() && gift.nextPayout());
    TabulonRow& mine = *gift.tabulonRow();
    mine.set("claims", gift.lapsed() ? 1 : gift.claims() + 1);
    mine.set("claims_lifetime", gift.claimsLifetime() + 1);
    mine.set("last_claim_index", gift.nextPayout()->getInt("sort_order"));
    mine.set("last_claim_time", call.now);
    handOut(call, *gift.nextPayout());
}

void completeExchange(CommandCall& call) {
    constexpr int32_t mostAtOnce = 1000;
    Exchanges::ClearExchangesCache();
    std::shared_ptr<Exchanges> exchange = Exchanges::Get(call.needRow("exchanges", "exchangesTypeId")->id());
    TypeRowPtr row = call.needRow(exchange->typeRow()->getString("type_table"), "exchangeTypeId");
    ExchangeNode* node = exchange->getNode(row->id());
    call.need(node && node->parent() && node->isExchangeable());
    call.need(node->isClaimable(), -3);
    call.needHimHere();
    for (int32_t left = call.number("exchangeAllAvailable") == 1 ? mostAtOnce : 1; left > 0 && node->isClaimable();
         --left) {
        node->getCost()->charge();
        node->tabulonRow()->set("claims", node->claims() + 1);
        handOut(call, *row);
    }
}

const Command payoutCommands[] = {{"PayoutsMilestonesClaim", claimMilestones},
                                  {"PayoutsTimedClaim", claimTimed},
                                  {"ExchangesComplete", completeExchange}};

// By the "weight" of what is left in it. An empty pool gives nothing.
void drawFromPool(CommandCall& call, const PayoutsRandom& pool) {
    std::vector<const PayoutRandom*> left = pool.payoutsAvailable();
    auto entryOf = [&](const TypeRow& row) {
        return std::ranges::find_if(left, [&](auto* entry) { return entry->typeRow()->id() == row.id(); });
    };
    if (left.empty() || !pool.reqML()->canAfford()) return;
    TypeRowPtr drawn = TypeSelect::Select(pool.typeRow()->getString("type_table"))
                           ->filter([&](const TypeRow& row) { return entryOf(row) != left.end(); })
                           ->weightedRandom("weight");
    if (!drawn) return;
    const PayoutRandom& entry = **entryOf(*drawn);
    entry.tabulonRow()->set("claims", entry.claims() + 1);
    handOut(call, *drawn);
}

const Hearing<Paid> drawWhatWasPaid([](CommandCall& call, const Paid& paid) {
    for (const TabulonMLPtr& token : paid.rule->tokens())
        if (auto* draws = dynamic_cast<TabulonMLLeafPayoutsRandom*>(token.get())) {
            PayoutsRandom pool(draws->payoutRandomId());
            for (int32_t i = 0; i < draws->target(); ++i) drawFromPool(call, pool);
        }
});
}  // namespace

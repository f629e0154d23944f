#include "features/store/payouts/payouts_random.hpp"

#include "base/life/world.hpp"
#include "features/store/payouts/engine_cache.hpp"

namespace {
const PerWorld<PayoutEngine::Cache<PayoutsRandom>> sharedPools;
}

PayoutRandom::PayoutRandom(TypeRowPtr typeRow, TabulonRowPtr tabulonRow)
    : _typeRow(std::move(typeRow)),
      _tabulonRow(std::move(tabulonRow)),
      _payoutML(PayoutEngine::rule(*_typeRow, "payout_ml")),
      _reqML(PayoutEngine::rule(*_typeRow, "req_ml")) {}

bool PayoutRandom::claimable() const {
    return _reqML->canAfford() && (maxPayouts() == -1 || claims() < maxPayouts());
}

std::shared_ptr<PayoutsRandom> PayoutsRandom::Get(int32_t payoutsRandomId) {
    return sharedPools->get(payoutsRandomId);
}
void PayoutsRandom::ClearPayoutsCache() {
    sharedPools->clear();
}

PayoutsRandom::PayoutsRandom(int32_t payoutsRandomId)
    : _typeRow(PayoutEngine::definition("payouts_random", payoutsRandomId)),
      _tabulonRow(PayoutEngine::playersRow("payouts_random", payoutsRandomId)),
      _reqML(PayoutEngine::rule(*_typeRow, "req_ml")) {
    for (const TypeRowPtr& entry : PayoutEngine::rowsOf(*_typeRow))
        _payouts.emplace_back(entry, PayoutEngine::playersRow(_typeRow->getString("type_table"), entry->id()));
}

std::vector<const PayoutRandom*> PayoutsRandom::payoutsAvailable() const {
    std::vector<const PayoutRandom*> available;
    for (const PayoutRandom& payout : _payouts)
        if (payout.claimable()) available.push_back(&payout);
    return available;
}

#include "features/store/payouts/payouts_timed.hpp"

#include "base/life/world.hpp"
#include "features/store/payouts/engine_cache.hpp"
#include "framework/core/ticking_timer.hpp"
#include "net/commands/progress/missions.hpp"
#include "net/pipeline/server_time.hpp"

namespace {
const PerWorld<PayoutEngine::Cache<PayoutsTimed>> sharedTimed;
}

class PayoutsTimed::StateReady : public State {};

class PayoutsTimed::StateCooldown : public StateOf<PayoutsTimed> {
    void enter() override { wait(); }
    // The server's clock may be corrected meanwhile, and goes on while the device sleeps.
    void wait() {
        constexpr int64_t longest = 10;
        auto due = [this] { _m->cooldownComplete() ? _m->determineState() : wait(); };
        TickingTimer(this, static_cast<double>(std::min(_m->timeTillClaimAvailable(), longest)), due, 1);
    }
};

std::shared_ptr<PayoutsTimed> PayoutsTimed::Get(int32_t payoutsTimedId) {
    return sharedTimed->get(payoutsTimedId);
}
void PayoutsTimed::ClearPayoutsCache() {
    sharedTimed->clear();
}

PayoutsTimed::PayoutsTimed(int32_t payoutsTimedId)
    : _typeRow(PayoutEngine::definition("payouts_timed", payoutsTimedId)),
      _tabulonRow(PayoutEngine::playersRow("payouts_timed", payoutsTimedId)),
      _typeTable(PayoutEngine::rowsOf(*_typeRow)),
      _reqML(PayoutEngine::rule(*_typeRow, "req_ml")),
      _timeRollover(_typeRow->getInt("time_rollover")),
      _timeReset(_typeRow->getInt("time_reset")),
      _payoutMode(_typeRow->getString("payout_mode")) {
    PayoutEngine::keepGroup(_typeTable, "group", _tabulonRow->getInt("group"));
    updatePayout();
    determineState();
}

int64_t PayoutsTimed::timeTillClaimAvailable() const {
    return nextClaimTime() - ServerTime::Now();
}
bool PayoutsTimed::lapsed() const {
    return _timeReset > 0 && ServerTime::Now() - lastClaimTime() > _timeReset;
}

void PayoutsTimed::updatePayout() {
    auto next =
        std::ranges::find_if(_typeTable, [this](auto& row) { return row->getInt("sort_order") > lastClaimIndex(); });
    if (lapsed() || next == _typeTable.end()) next = _typeTable.begin();
    _nextPayout = _typeTable.empty() ? nullptr : *next;
}

void PayoutsTimed::determineState() {
    if (cooldownComplete() ? state<StateReady>() != nullptr : state<StateCooldown>() != nullptr) return;
    if (cooldownComplete())
        toState<StateReady>();
    else
        toState<StateCooldown>();
    onClaimStateUpdated();
}

void PayoutsTimed::claim(ServerRequest::Callback onBeforeProcess, ServerRequest::Callback onAfterProcess) {
    auto after = [self = Ref<PayoutsTimed>(this), onAfterProcess](const ServerRequest& reply) {
        if (self) self->updatePayout();
        if (onAfterProcess) onAfterProcess(reply);
        if (self) self->determineState();
    };
    ServerBase::PayoutsTimedClaim(_typeRow->id(), std::move(onBeforeProcess), after);
}

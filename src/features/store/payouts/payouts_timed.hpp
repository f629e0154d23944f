#pragma once

#include "data/live/row.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_row.hpp"
#include "framework/states/state_machine.hpp"
#include "net/pipeline/server_request.hpp"

// A row of "payouts_timed": a reward that can be claimed again after a while, each time the next of a list. It is
// cooling down or ready, by the server's clock.
class PayoutsTimed : public StateMachine {
public:
    class StateCooldown;
    class StateReady;

    // The one that all share. Both throw GameError when there is no such row.
    static std::shared_ptr<PayoutsTimed> Get(int32_t payoutsTimedId);
    explicit PayoutsTimed(int32_t payoutsTimedId);
    static void ClearPayoutsCache();

    Event<> onClaimStateUpdated;

    const TabulonRowPtr& tabulonRow() const { return _tabulonRow; }
    int32_t lastClaimTime() const { return _tabulonRow->getInt("last_claim_time"); }
    int32_t lastClaimIndex() const { return _tabulonRow->getInt("last_claim_index"); }
    int32_t claims() const { return _tabulonRow->getInt("claims"); }
    int32_t claimsLifetime() const { return _tabulonRow->getInt("claims_lifetime"); }

    const std::vector<TypeRowPtr>& typeTable() const { return _typeTable; }  // the payouts of the player's group
    const TypeRowPtr& nextPayout() const { return _nextPayout; }             // none when there are none
    const Text& payoutMode() const { return _payoutMode; }
    int32_t timeRollover() const { return _timeRollover; }
    int64_t nextClaimTime() const { return int64_t{lastClaimTime()} + _timeRollover; }
    int64_t timeTillClaimAvailable() const;  // below 0 once it is
    bool cooldownComplete() const { return timeTillClaimAvailable() <= 0; }
    bool lapsed() const;  // the player has stayed away so long that the list begins again

    bool claimable() const { return _reqML->canAfford() && cooldownComplete(); }
    void claim(ServerRequest::Callback onBeforeProcess, ServerRequest::Callback onAfterProcess);
    void updatePayout();
    void determineState();

private:
    TypeRowPtr _typeRow;
    TabulonRowPtr _tabulonRow;
    std::vector<TypeRowPtr> _typeTable;
    TypeRowPtr _nextPayout;
    TabulonMLPtr _reqML;
    int32_t _timeRollover, _timeReset;
    Text _payoutMode;
};

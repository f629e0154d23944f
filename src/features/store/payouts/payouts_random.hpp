#pragma once

#include "data/live/row.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_row.hpp"

// One thing that a pool may give.
class PayoutRandom {
public:
    PayoutRandom(TypeRowPtr typeRow, TabulonRowPtr tabulonRow);

    const TypeRowPtr& typeRow() const { return _typeRow; }
    const TabulonRowPtr& tabulonRow() const { return _tabulonRow; }
    const TabulonMLPtr& payoutML() const { return _payoutML; }
    int32_t maxPayouts() const { return _typeRow->getInt("max_payouts"); }  // -1: no limit
    int32_t claims() const { return _tabulonRow->getInt("claims"); }
    bool claimable() const;

private:
    TypeRowPtr _typeRow;
    TabulonRowPtr _tabulonRow;
    TabulonMLPtr _payoutML, _reqML;
};

// A row of "payouts_random": the catalogue of a pool of rewards. It does not draw. The server does, when it pays a
// token of the kind "payouts_random".
class PayoutsRandom {
public:
    // The one that all share. Both throw GameError when there is no such row.
    static std::shared_ptr<PayoutsRandom> Get(int32_t payoutsRandomId);
    explicit PayoutsRandom(int32_t payoutsRandomId);
    static void ClearPayoutsCache();

    const TypeRowPtr& typeRow() const { return _typeRow; }
    const TabulonMLPtr& reqML() const { return _reqML; }
    std::vector<const PayoutRandom*> payoutsAvailable() const;  // whatever the pool's own requirement says

private:
    TypeRowPtr _typeRow;
    TabulonRowPtr _tabulonRow;
    TabulonMLPtr _reqML;
    std::vector<PayoutRandom> _payouts;
};

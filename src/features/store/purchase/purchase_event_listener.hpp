#pragma once

#include <deque>

#include "common/game/per_player.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_row.hpp"
#include "framework/states/mono_state_machine.hpp"

class ServerRequest;

// On a screen: shows what the server has paid out for purchases that came unasked, one after the other. What comes
// while no such screen is there waits for the next one.
class PurchaseEventListener : public MonoStateMachine {
    REGISTERED_CLASS
public:
    // The reply to a payment that this start has found. A pass holds nothing that could be shown, so its name is told.
    static void Received(const ServerRequest& purchaseReq, const TypeRow& product);
    // Fetches and shows each sale that was paid for but not handed over.
    void restoreSalePackage();
    // Asks the store for payments that were never paid out, and tells the player how that went.
    static void RestorePurchases(Action answered = {});

private:
    class StateIdle;
    class StatePurchaseDisplayed;

    void onStarted() override;
    void onPurchaseRestoredEvent(const ServerRequest& purchaseReq);
    void beginShowing();
    void doNext();
    void afterSalePackageRecord(const ServerRequest& req);
    void show(const TabulonMLPtr& payout, void (PurchaseEventListener::*then)());

    struct Arrived {
        TabulonMLPtr payout;
        Text name;  // of what has nothing to show
    };
    static inline const PerPlayer<std::deque<Arrived>> _purchaseQueue;
};

#pragma once

#include <deque>

#include "data/ml/tabulon_ml.hpp"
#include "framework/states/mono_state_machine.hpp"

class ServerRequest;

// On a screen: shows what the server has paid out for purchases that came unasked, one after the other.
class PurchaseEventListener : public MonoStateMachine {
    REGISTERED_CLASS
public:
    // Fetches and shows each sale that was paid for but not handed over.
    void restoreSalePackage();
    // Asks the store for payments that were never paid out, and tells the player how that went.
    static void RestorePurchases(Action answered = {});

private:
    class StateIdle;
    class StatePurchaseDisplayed;

    void onStarted() override;
    void onPurchaseRestoredEvent(const ServerRequest& purchaseReq);
    void doNext();
    void afterSalePackageRecord(const ServerRequest& req);
    void show(const TabulonMLPtr& payout, void (PurchaseEventListener::*then)());

    std::deque<TabulonMLPtr> _purchaseQueue;
};

#include "features/store/purchase/purchase_event_listener.hpp"

#include "common/rules/payouts.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/store/purchase/publishing_iap.hpp"
#include "features/store/sales/sale_packages.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "net/commands/shop/purchases.hpp"

const ClassInfo PurchaseEventListener::info("PurchaseEventListener", &MonoStateMachine::info,
                                            makes<PurchaseEventListener>(), {},
                                            {method("restoreSalePackage", &PurchaseEventListener::restoreSalePackage)});

class PurchaseEventListener::StateIdle : public MonoState {};
class PurchaseEventListener::StatePurchaseDisplayed : public MonoState {};

void PurchaseEventListener::Received(const ServerRequest& purchaseReq, const TypeRow& product) {
    TabulonMLPtr payout = Helpers::ServerRequestPayout(purchaseReq);
    bool onlyOpens = payout->tokens().empty() && !product.getBool("sale_package");
    _purchaseQueue->push_back({payout, onlyOpens ? product.getString("name") : Text()});
    (*PublishingIAP::OnPurchaseRestored)(purchaseReq);
}

void PurchaseEventListener::onStarted() {
    MonoStateMachine::onStarted();
    toState<StateIdle>();
    PublishingIAP::OnPurchaseRestored->add(this, &PurchaseEventListener::onPurchaseRestoredEvent);
    if (!_purchaseQueue->empty()) whenLobbyQuiet(whileAlive(this, [this] { beginShowing(); }));
}

void PurchaseEventListener::onPurchaseRestoredEvent(const ServerRequest&) {
    beginShowing();
}

void PurchaseEventListener::beginShowing() {
    if (!state<StateIdle>()) return;
    toState<StatePurchaseDisplayed>();
    // He may see it over his shop, but not in place of the chat in which he writes.
    whenNothingOpen(whileAlive(this, [this] { doNext(); }), MonoModal::OpenModals());
}

void PurchaseEventListener::doNext() {
    if (_purchaseQueue->empty()) return void(toState<StateIdle>());
    auto [payout, name] = _purchaseQueue->front();
    _purchaseQueue->pop_front();
    if (name.empty() && payout->tokens().empty()) return restoreSalePackage();  // what was in a parcel comes by itself
    if (name.empty()) return show(payout, &PurchaseEventListener::doNext);
    ModalScreenTransition::whenAway([name, next = whileAlive(this, [this] { doNext(); })] {
        ModalMessage::Make(StringLocalized("purchase_arrived", {name}),
                           [next](ModalMessage& message) { message.onClose.add(next); });
    });
}

void PurchaseEventListener::show(const TabulonMLPtr& payout, void (PurchaseEventListener::*then)()) {
    ModalScreenTransition::whenAway([payout, next = whileAlive(this, [this, then] { (this->*then)(); })] {
        afterClosing(ModalItemsReceived::Make(payout), next);
    });
}

void PurchaseEventListener::restoreSalePackage() {
    if (!SalePackages::hasRecoverablePackage()) return doNext();
    toState<StatePurchaseDisplayed>();
    ServerBase::SalePackagesRecover(
        whileAlive(this, [this](const ServerRequest& req) { afterSalePackageRecord(req); }));
}

void PurchaseEventListener::afterSalePackageRecord(const ServerRequest& req) {
    if (req["payout"].none()) return doNext();  // asking again would bring the same
    TabulonMLPtr payout = Helpers::ServerRequestPayout(req);
    ModalMessage::Make(StringLocalized("missing_sales_packages"), StringLocalized("okay"),
                       [self = Ref(this), payout](ModalMessage& apology) {
                           apology.onClose.add([self, payout] {
                               if (self) self->show(payout, &PurchaseEventListener::restoreSalePackage);
                           });
                       });
}

void PurchaseEventListener::RestorePurchases(Action answered) {
    using Restored = PublishingIAP::Restored;
    PublishingIAP::RestoreIOS([answered, askedFrom = AskedFrom()](Restored result) {
        if (answered) answered();
        const char* answer = result == Restored::Something ? "purchase_restored"
                             : result == Restored::Nothing ? "purchase_nothing_to_restore"
                                                           : "purchase_restore_failed";
        askedFrom.whenFree([answer] { ModalMessage::Make(StringLocalized(answer)); });  // a store takes its time
    });
}

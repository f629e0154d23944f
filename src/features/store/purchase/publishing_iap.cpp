/*
 * Runs purchases for money as a state machine, one for each world. A purchase goes from StateReady
 * through StateBuying and StateServerProcessing back to StateReady, and its buyer hears each step
 * through tell. The store's payments come in through ProcessPurchase, and the current state
 * decides: it takes the payment or leaves it in _waitingPayments, which StateReady works off one
 * at a time. A payment is confirmed to the store after the server has judged it; until then the
 * store goes on telling it.
 */
#include "features/store/purchase/publishing_iap.hpp"

#include <set>

#include "common/analytics/analytics_manager.hpp"
#include "common/analytics/marketing.hpp"
#include "common/game/deferred.hpp"
#include "common/game/screens.hpp"
#include "common/game/session.hpp"
#include "common/settings/config.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "data/live/authority_server.hpp"
#include "data/live/tabulon.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/services/money/store.hpp"
#include "engine/services/people/social.hpp"
#include "features/store/purchase/canvas_payments.hpp"
#include "features/store/purchase/purchase_event_listener.hpp"
#include "framework/root/start_up.hpp"
#include "net/commands/shop/purchases.hpp"
#include "net/diagnostics/error_reporting.hpp"
#include "net/pipeline/server_time.hpp"

namespace {
PerWorld<std::shared_ptr<PublishingIAP>> thePurchases;
// Transactions the server has judged. One that the store tells again is confirmed again instead of
// being sent to the server a second time.
PerWorld<std::set<std::string, std::less<>>> settledTransactions;  // in this start

const StartUp::Step purchasesStep(StartUp::Operation::IAPInitialize,
                                  StartUp::askOutside([](Action onEnd) { PublishingIAP::Initialize(onEnd); }));

struct StoreColumn {
    DistributionPlatform platform;
    const char *store, *column;
};
constexpr StoreColumn storeColumns[] = {{DistributionPlatform::AppleAppStore, "apple", "itunes_package"},
                                        {DistributionPlatform::GooglePlay, "google", "play_package"},
                                        {DistributionPlatform::AmazonApps, "amazon", "amazon_package"}};

void qa(std::string_view step, Map data = {}) {
    Helpers::BigDataLog(Helpers::Log_type::QA, "purchasing", step, std::move(data));
}

bool hasServer() {
    return Tabulon::UsesAuthority(Tabulon::AuthorityType::Server);
}

// A developer's switch: the store is left thinking that the payment has not arrived.
bool breaksPurchases() {
    return Game::Me() && Game::Me()->isDev() && Game::Me()->getInt("break_purchases") == 1;
}

bool onCanvas() {
    return Config::DistributionPlatform() == DistributionPlatform::FacebookCanvas;
}

Text storeIdOf(const TypeRow& row, std::string_view column) {
    // An empty text means that this row is not sold in that store, also when the table lacks the
    // column.
    return row.hasColumn(column) ? row.getString(column) : Text();
}

// A store's own id goes to the first row that names it.
List catalogue(const TypeTablePtr& iaps) {
    List products;
    std::set<std::pair<std::string_view, std::string>> taken;
    for (TypeRow& row : iaps) {
        // Rows that are not active are not offered, but rowOf still finds them, so a payment for
        // one can be paid out.
        if (!row.getBool("active")) continue;
        Map product{{"id", row.idText()}};
        bool sold = false;
        for (auto& [platform, store, column] : storeColumns) {
            Text storeId = storeIdOf(row, column);
            if (storeId.empty()) continue;
            sold = true;
            // If two active rows name the same Google id, the first gets it. The second still goes
            // into the list under its own id, without a "google" entry.
            if (taken.emplace(store, storeId.string()).second) product.set(store, storeId);
        }
        if (sold) products.add(product);
    }
    return products;
}

Value productOf(const Value& payment) {
    return StoreService::product(payment["id"].text());
}

// The row that a payment is for, or none. A desktop's practice store knows products by the game's own ids, and what has
// gone off sale since it was paid for has no other.
TypeRowPtr rowOf(const Value& payment) {
    TypeTablePtr iaps = TypeSelect::Select("iaps");
    Text storeId = productOf(payment)["storeId"].text();
    if (!iaps) return nullptr;
    // Canvas payments carry the game's own id in "id", so no store column is needed.
    if (onCanvas() || storeId.empty()) return iaps->row(payment["id"].text());
    for (auto& [platform, store, column] : storeColumns) {
        if (platform != Config::DistributionPlatform()) continue;
        for (TypeRow& row : iaps)
            if (storeIdOf(row, column) == storeId) return row.shared();
        // On a store's platform an id that no row names ends here. Trying it as a row id below
        // would mix up two kinds of ids.
        return nullptr;
    }
    return iaps->row(storeId.view());
}

// What a store says of it, without the receipt, which is as good as money.
Value describe(const Value& payment) {
    if (!PublishingIAP::UsesStore()) return {};
    Value product = productOf(payment);
    return Map{{"product", product["storeId"]},
               {"transaction", payment["transaction"]},
               {"price", product["price"]},
               {"currency", product["currency"]}};
}

// Whose payment it is, when that is not who plays.
Text otherBuyer(const Value& payment) {
    Text buyer = Convert::text(payment["player"]);
    // An empty answer means that the payment belongs to who plays now.
    return buyer == TabulonAuthorityServer::Singleton().userId() ? Text() : buyer;
}

// What its store has kept with a payment, for the server.
Map originOf(const Value& payment) {
    Map origin;
    if (!payment["order"].none()) origin.set("logId", payment["order"]);
    // The server is told of a buyer only when he is not the one who asks.
    if (Text other = otherBuyer(payment); !other.empty()) origin.set("buyer", other);
    return origin;
}

void confirm(const Value& payment) {
    // On canvas the device's own list plays the store's part, so confirming means dropping the
    // entry.
    if (onCanvas()) return CanvasPayments::forget(payment);
    if (PublishingIAP::UsesStore()) StoreService::confirm(payment["transaction"].text());
}

void confirmWhenJudged(const Value& payment, const ServerRequest& reply) {
    // A reply without a judgement leaves the payment unconfirmed, so it comes back and can be sent
    // again.
    if (!ServerBase::isJudged(reply)) return;
    settledTransactions->emplace(payment["transaction"].text());
    confirm(payment);
}

// Stores tell a payment again until they have heard that it is confirmed.
bool isToldAgain(const Value& payment) {
    if (!settledTransactions->contains(payment["transaction"].text())) return false;
    confirm(payment);
    return true;
}

// A pass that was paid out as the game was killed. Of what holds things, the start tells by itself.
bool openedUnseen(const TypeRow& product, const ServerRequest& reply) {
    return reply.code() == ServerBase::paidAlready && !product.getBool("sale_package") &&
           product.getZML("payout")->tokens().empty();
}

void logRevenue(const Value& payment) {
    Value product = productOf(payment);
    if (product.none()) return;
    Helpers::AttributionRevenueEvent(product["price"].number(), product["currency"].text(),
                                     payment["transaction"].text());
}

// The product of a payment that was made elsewhere or earlier, if the server has yet to hear of it.
TypeRowPtr productToRestore(const Value& payment) {
    qa("onStateRestoreEnter");
    TypeRowPtr row = rowOf(payment);
    // An unknown product is left unconfirmed, while one already settled is confirmed anew. Either
    // way there is nothing to send.
    if (!row || isToldAgain(payment)) return nullptr;
    qa("onStateRestoreComplete");
    Helpers::Log("PublishingIAP - Sending IAP to server");
    logRevenue(payment);
    return row;
}

void logToFacebook(const Value& payment, int32_t typeId) {
    if (!PublishingIAP::UsesStore() || Helpers::settingInt("log_purchase_fb", 1) != 1) return;
    Value product = productOf(payment);
    SocialService::logPurchase(product["price"].number(), product["currency"].text(),
                               {{"typeId", typeId}, {"product", product["storeId"]}});
}
}  // namespace

// What a state does unless it says otherwise: it turns a purchase away as already in progress and
// lets a payment wait. States that can do more override one or both.
class PublishingIAP::ParentState : public StateOf<PublishingIAP> {
public:
    virtual const char* name() const = 0;
    virtual void purchase(int32_t, const Buyer& buyer, const Map&, const Map&) {
        qa("onTranscationAlreadyInProgress", {{"Current State", name()}});
        if (buyer) buyer->onTranscationAlreadyInProgress();
    }
    // The store keeps a payment until it is confirmed.
    virtual void paid(const Value& payment) { _m->_waitingPayments.push_back(payment); }
};

class PublishingIAP::StateReady : public ParentState {
    const char* name() const override { return "StateReady"; }
    void enter() override {
        if (_m->_waitingPayments.empty()) return;
        // One payment is taken for each entry. It leads to StateRestoreNative, which comes back
        // here for the next. If a purchase begins within that frame, the payment is still in the
        // queue, because it is taken out inside the callback.
        Game::WaitOneFrame(whileHere([this] {
            // Copied before pop_front, which destroys the element.
            Value payment = _m->_waitingPayments.front();
            _m->_waitingPayments.pop_front();
            paid(payment);
        }));
    }
    void purchase(int32_t typeId, const Buyer& buyer, const Map& purchaseData, const Map& processData) override;
    void paid(const Value& payment) override;
};

// Entered when the store could not be started. No transition leads out of it, so purchases are
// refused as long as this machine lives, and payments that arrive wait.
class PublishingIAP::StateInitializeFailed : public ParentState {
    const char* name() const override { return "StateInitializeFailed"; }
    void purchase(int32_t, const Buyer& buyer, const Map&, const Map&) override {
        qa("onFailedToInitialize");
        if (buyer) buyer->onFailedToInitialize();
    }
};

class PublishingIAP::StateInitializing : public ParentState {
    const char* name() const override { return "StateInitializing"; }
    void enter() override {
        // Platforms without a store have nothing to start and are ready at once, still inside
        // toState.
        if (!UsesStore()) return end<StateReady>();
        TypeTablePtr iaps = TypeSelect::Select("iaps");
        if (!iaps) return;
        List products = catalogue(iaps);
        Helpers::Log("PublishingIAP - IAP Sending " + std::to_string(products.size()) + " products");
        StoreService::start(products, whileHere([this](const Value& answer) {
                                // Both answers run the callback of Initialize, so the start of the
                                // game goes on without a working store.
                                answer["ready"].flag() ? OnInitialized() : OnInitializeFailed(answer["reason"].text());
                            }));
    }
    void OnInitialized() {
        Helpers::Log("PublishingIAP - On initialized!");
        end<StateReady>();
    }
    void OnInitializeFailed(std::string_view reason) {
        Helpers::Log("PublishingIAP - On Init Failed! " + std::string(reason));
        end<StateInitializeFailed>();
    }
    template <class Next>
    void end() {
        // The state changes before the callback runs, so whoever it wakes meets a machine that
        // already knows the outcome.
        toState<Next>();
        (*InitCallback)();
    }
    void purchase(int32_t, const Buyer& buyer, const Map&, const Map&) override {
        qa("onNotInitialized");
        if (buyer) buyer->onNotInitialized();
    }
};

// The receipt is on its way.
class PublishingIAP::StateServerProcessing : public ParentState {
public:
    explicit StateServerProcessing(Value payment) : _payment(std::move(payment)) {}

private:
    const char* name() const override { return "StateServerProcessing"; }
    void enter() override {
        qa("onStateServerProcessEnter");
        if (!hasServer()) return end();
        _m->tell(&IIAPDelegate::onServerProcessingBegan);
        ServerBase::IAPProcess2(_payment["receipt"].text(), _m->_typeId, _m->_logId,
                                whileHere([this](const ServerRequest& reply) { answered(reply); }), _m->_processData);
    }
    void answered(const ServerRequest& reply) {
        qa("2", {{"iap_id", _m->_typeId}});
        // With the developer's switch on, the payment stays unconfirmed and the store tells it
        // again, as if the game had been killed here.
        if (!breaksPurchases()) confirmWhenJudged(_payment, reply);
        qa("3", {{"iap_id", _m->_typeId}});

        // A lost buyer is only reported, with -2 when the server has paid and -3 when it has not.
        // The rest goes on, since tell does nothing without a buyer.
        if (!_m->_purchaseDelegate)
            ErrorReporting::ErrorOccured("IAP Error: Purchase Delegate is null.", LogKind::Error,
                                         reply.wasSuccessful() ? -2 : -3);
        if (reply.wasSuccessful()) {
            qa("4");
            _m->tell([&](IIAPDelegate& buyer) { buyer.onServerSuccess(reply, describe(_payment)); });
            logToFacebook(_payment, _m->_typeId);
        } else {
            _m->tell([&](IIAPDelegate& buyer) { buyer.onServerFailed(reply); });
        }
        end();
    }
    void end() {
        // The old buyer is let go before StateReady can take a new one. If he tries to buy again
        // from onTranscationEnd, he still meets this state and is turned away.
        _m->endPurchase();
        toState<StateReady>();
    }

    Value _payment;
};

class PublishingIAP::StateBuying : public ParentState {
    const char* name() const override { return "StateBuying"; }
    void enter() override {
        qa("onStateBuyingEnter");
        // 0 stands for "the server has not answered yet"; purchase below relies on that.
        _m->_logId = 0;
        _m->tell(&IIAPDelegate::onTranscationBegan);
        // The callback holds a Ref and not whileHere, because the answer matters even when the
        // state has gone: the server has then opened a log entry that must be aborted.
        ServerBase::IAPInitiate(_m->_typeId, _m->_purchaseData,
                                [self = Ref(this), typeId = _m->_typeId](const ServerRequest& reply) {
                                    int32_t logId = Convert::integer32(reply["logId"]).value_or(0);
                                    self ? self->initiated(reply, logId) : ServerBase::IAPAbort(typeId, logId);
                                });
    }

    // Who has left before the store heard of it has given that up. He may be back by now, and want this.
    void purchase(int32_t typeId, const Buyer& buyer, const Map& purchaseData, const Map& processData) override {
        // Giving up is possible only before the log id is there. After that the store may be open,
        // and a second purchase is turned away.
        bool hasGivenUp = _m->_logId == 0 && _m->_askedFrom.left();
        if (!hasGivenUp) return ParentState::purchase(typeId, buyer, purchaseData, processData);
        giveUp();
        // Starts over from StateReady, with the new buyer and data in place of the old.
        Purchase(typeId, buyer, purchaseData, processData);
    }
    void giveUp() {
        _m->tell([](IIAPDelegate& buyer) { buyer.onTransactionFailed(cancelled); });
        _m->endPurchase();
        toState<StateReady>();
    }

    void initiated(const ServerRequest& reply, int32_t logId) {
        // Set before the checks, because fail sends it with the abort.
        _m->_logId = logId;
        if (!reply.wasSuccessful()) return fail("Transaction Error", "initiate");
        // Nothing has been shown to the player yet, so this ends like a cancelled purchase,
        // without a message.
        if (_m->_askedFrom.left()) return fail(cancelled, cancelled);
        if (UsesStore()) {
            // Set, and the listener added, before buy, so that a store which answers at once is
            // heard.
            _atTheStore = true;
            StoreService::onNotPaid().add(this, [this](const Value& failure) { OnPurchaseFailed(failure); });
            // The log id travels with the payment and comes back as its "order", by which paid
            // tells this purchase from an earlier one.
            StoreService::buy(std::to_string(_m->_typeId), TabulonAuthorityServer::Singleton().userId().view(),
                              std::to_string(_m->_logId));
        } else if (onCanvas()) {
            payOnCanvas();
        } else {
            // The time sets this receipt's id apart from that of an earlier practice purchase.
            std::string once = "developer-" + std::to_string(ServerTime::Now());
            process(Map{{"receipt", Json::write(Map{{"Store", "fake"}, {"TransactionID", once}})}});
        }
    }

    void payOnCanvas() {
        std::string api = Config::ApiEndpoint();
        // Of the endpoint, what follows the first ".com" is cut off and replaced by the path of
        // the product's page.
        std::string product =
            api.substr(0, api.find(".com")) + ".com/clients/Facebook/iap.php?p=" + std::to_string(_m->_typeId);
        auto answered = whileHere([this](const Value& result) { canvasAnswered(result); });
        // The same handler serves the payment event and the answer to pay, since "initiated" may
        // come first and "completed" later.
        SocialService::onPayment().add(this, answered);
        SocialService::pay(
            {{"product", product}, {"action", "purchaseitem"}, {"quantity", 1}, {"quantityMin", 1}, {"quantityMax", 1}},
            answered);
    }
    void canvasAnswered(const Value& result) {
        // An error code empties the status, so the answer counts as failed whatever status it
        // names.
        std::string_view status = result["error_code"].none() ? result["status"].text() : "";
        if (status != "initiated" && status != "completed") {
            // An "initiated" answer may have stored this payment before; what has failed must not
            // be asked for at the next start.
            CanvasPayments::forget(Map{{"transaction", result["payment_id"]}});
            return result["cancelled"].flag() ? fail(cancelled, cancelled) : fail("Transaction Error", "facebook");
        }
        // Stored before anything else happens, so a game that ends now finds the payment again
        // through resume.
        Value payment = CanvasPayments::keep(std::to_string(_m->_typeId), result);
        status == "completed" ? process(payment) : _m->tell(&IIAPDelegate::onTransactionPending);
    }

    void paid(const Value& payment) override {
        // With _logId 812, a payment whose order is "790" is from an earlier purchase. One without
        // an order may be this one and is judged by its product alone.
        bool isEarlier = !payment["order"].none() && payment["order"].text() != std::to_string(_m->_logId);
        bool awaited = _atTheStore && !isEarlier && payment["id"].text() == std::to_string(_m->_typeId);
        if (!awaited || !otherBuyer(payment).empty()) {
            ParentState::paid(payment);
            // A payment that is not awaited just waits in the queue while this purchase goes on.
            // The same holds for another buyer's, unless the player has changed since this state
            // was made; then the purchase is ended.
            if (!awaited || _payer == Game::playersSoFar()) return;
            _atTheStore = false;  // who has begun it does not play any more, and gets it by itself
            return fail(cancelled, cancelled);
        }
        if (_m->_askedFrom.left() && !Game::inLobby()) {  // as in a round: it is shown like one that comes by itself
            // Queued before giveUp, because giveUp enters StateReady, which looks into the queue
            // as it is entered.
            ParentState::paid(payment);
            return giveUp();
        }
        qa("onProcessPurchaseComplete");
        // Built beforehand, because process leaves this state; the analytics call after it uses
        // just this copy and a constant.
        Map report = _m->_processData.copy();
        report.set("purchase_event_args", describe(payment));
        process(payment);
        if (!breaksPurchases()) AnalyticsManager::LogTransactionEvent(attributionEvent, report);
    }
    void process(const Value& payment) {
        _m->tell(&IIAPDelegate::onTranscationSuccess);
        _m->toState(std::make_shared<StateServerProcessing>(payment));
    }

    void OnPurchaseFailed(const Value& failure) {
        bool isEarlier = !failure["id"].none() && failure["id"].text() != std::to_string(_m->_typeId);
        // Clearing the flag lets one failure through for each visit to the store. Later ones, and
        // those for another product, are ignored.
        if (isEarlier || !std::exchange(_atTheStore, false)) return;  // a parent may refuse days later
        Helpers::Log("PublishingIAP - On purchase initialized!");
        std::string reason(failure["cancelled"].flag() ? cancelled : failure["reason"].text("Unknown"));
        std::string message(failure["message"].text());
        // The reason stands at the end because ExplanationOf looks at how the text ends: "Ask a
        // parent Reason: Deferred" still tells the player that his purchase is on its way.
        message.empty() ? fail(reason, reason) : fail(message + " Reason: " + reason, message);
    }

    // The next one need not wait until the server has heard of that: who has cancelled would read that this one is
    // still on its way.
    void fail(const Text& forTheBuyer, const Text& reason) {
        _m->tell([&](IIAPDelegate& buyer) { buyer.onTransactionFailed(forTheBuyer); });
        // Done before StateReady is entered, so the buyer is released before another can take his
        // place.
        _m->endPurchase();
        if (reason == cancelled) AnalyticsManager::LogEvent("purchase_cancelled", {{"iap_id", _m->_typeId}});
        ErrorReporting::ErrorOccured("Transaction Error", LogKind::Error, -1, {},
                                     {{"Reason", reason}, {"typeId", _m->_typeId}});
        ServerBase::IAPAbort(_m->_typeId, _m->_logId);
        toState<StateReady>();
    }

    static constexpr const char *attributionEvent = "attribution_transaction", *cancelled = "UserCancelled";
    bool _atTheStore = false;
    int32_t _payer = Game::playersSoFar();
};

// A payment of an earlier start, or one that was made outside the game.
class PublishingIAP::StateRestoreNative : public ParentState {
public:
    explicit StateRestoreNative(Value payment) : _payment(std::move(payment)) {}

private:
    const char* name() const override { return "StateRestoreNative"; }
    void enter() override {
        TypeRowPtr row = productToRestore(_payment);
        // Going back to StateReady also takes up the next waiting payment.
        if (!row) return void(toState<StateReady>());
        _m->_typeId = row->id();
        bool isHis = otherBuyer(_payment).empty();
        auto answered = [this, row, isHis, payer = Game::playersSoFar()](const ServerRequest& reply) {
            // Confirmed whoever plays by now, since the server has judged the payment itself.
            confirmWhenJudged(_payment, reply);
            // The reply may come after a change of player, and what was received is shown only to
            // its owner.
            bool stillPlays = isHis && payer == Game::playersSoFar();
            if (stillPlays && (reply.wasSuccessful() || openedUnseen(*row, reply)))
                PurchaseEventListener::Received(reply, *row);
            toState<StateReady>();
        };
        ServerBase::IAPRestoreNative(_payment["receipt"].text(), row->id(), whileHere(answered), originOf(_payment));
    }

    Value _payment;
};

// The player has asked the store for what he paid elsewhere. It hands all of it over before it answers.
class PublishingIAP::StateRestoring : public ParentState {
public:
    explicit StateRestoring(std::function<void(Restored)> callback) { answer(std::move(callback)); }
    void answer(std::function<void(Restored)> callback) { _callback = std::move(callback); }

private:
    const char* name() const override { return "StateRestoring"; }
    void enter() override {
        qa("onRestoreiOS");
        StoreService::restore(whileHere([this](const Value& answer) {
            if (!answer["done"].flag()) {
                // A failure of the store does not hide what has been restored already: Something
                // stays Something.
                if (_result == Restored::Nothing) _result = Restored::Failed;
                ErrorReporting::ErrorOccured("Restore Purchase", LogKind::Error, -1, answer["message"].text(), _seen);
            }
            oneAnswered();
        }));
    }

    // Unlike the other states, this one sends each payment to the server at once, so several can
    // be under way together.
    void paid(const Value& payment) override {
        TypeRowPtr row = productToRestore(payment);
        if (!row) return;
        int32_t typeId = _m->_typeId = row->id();
        _seen = {{"TransactionID", payment["transaction"]}, {"typeId", typeId}};
        if (!hasServer()) return;

        // Starts at 1 for the store's own answer. Two payments raise it to 3, and the third answer
        // ends the state. The store answers last, so early replies from the server cannot bring it
        // to 0.
        ++_awaited;
        auto answered = [this, payment, typeId, isHis = otherBuyer(payment).empty()](const ServerRequest& reply) {
            confirmWhenJudged(payment, reply);
            if (reply.wasSuccessful()) logToFacebook(payment, typeId);
            // Another player's payment is paid out to him, but does not count as something
            // restored for this one.
            if (reply.wasSuccessful() && isHis) _result = Restored::Something;
            oneAnswered();
        };
        ServerBase::IAPRestore(payment["receipt"].text(), typeId, whileHere(answered), originOf(payment));
    }

    void oneAnswered() {
        if (--_awaited > 0) return;
        toState<StateReady>();
        if (_callback) _callback(_result);
    }

    std::function<void(Restored)> _callback;
    Map _seen;
    int _awaited = 1;  // the store's answer, and the server's for each payment
    Restored _result = Restored::Nothing;
};

void PublishingIAP::StateReady::purchase(int32_t typeId, const Buyer& buyer, const Map& purchaseData,
                                         const Map& processData) {
    if (UsesStore()) {
        Value product = StoreService::product(std::to_string(typeId));
        // A store that does not know the product and one that knows it but cannot sell it are told
        // apart, so a buyer may answer them differently.
        if (product.none()) {
            qa("onInvalidProduct");
            return buyer ? buyer->onInvalidProduct() : void();
        }
        if (!product["available"].flag()) {
            qa("onProductNotAvailable");
            return buyer ? buyer->onProductNotAvailable() : void();
        }
    }
    // All of this must be set before StateBuying is entered, which reads it right away. The maps
    // are copied because the caller's may not last as long as the purchase.
    _m->_typeId = typeId;
    _m->_purchaseData = purchaseData.copy();
    _m->_processData = processData.copy();
    _m->_purchaseDelegate = buyer;
    _m->_askedFrom = AskedFrom();
    toState<StateBuying>();
}

void PublishingIAP::StateReady::paid(const Value& payment) {
    _m->toState(std::make_shared<StateRestoreNative>(payment));
}

PublishingIAP& PublishingIAP::Initialize(Action callback) {
    InitCallback->clear();
    // Added before Singleton, because without a store the first call gets as far as StateReady,
    // and runs this, before it returns.
    if (callback) InitCallback->add(std::move(callback));
    return Singleton();
}

PublishingIAP& PublishingIAP::Singleton() {
    if (*thePurchases) return **thePurchases;
    // Stored before the first state is entered, so code called from there finds this object
    // instead of making a second.
    PublishingIAP& made = *(*thePurchases = std::make_shared<PublishingIAP>());
    // Listens before the store is started, as it may tell old payments right then.
    // StateInitializing lets them wait.
    StoreService::onPaid().add(&made, &PublishingIAP::ProcessPurchase);
    made.toState<StateInitializing>();
    if (onCanvas()) {
        constexpr double untilAScreenListens = 1.5;
        auto paid = whileAlive(&made, [&made](const Value& payment) { made.ProcessPurchase(payment); });
        Game::DelayedCallback([paid] { CanvasPayments::resume(paid); }, untilAScreenListens);
    }
    return made;
}

void PublishingIAP::Purchase(int32_t typeId, Buyer buyer, const Map& purchaseData, const Map& processData) {
    qa("1", {{"iap_id", typeId}});
    Singleton().state<ParentState>()->purchase(typeId, buyer, purchaseData, processData);
}

Map PublishingIAP::WithTexts(const Map& processData, const Map& purchaseData) {
    Map all = processData.copy();
    // Where both maps have a key, the value from purchaseData wins, turned into text.
    for (auto& [key, value] : purchaseData) all.set(key, Convert::text(value));
    return all;
}

void PublishingIAP::RestoreIOS(std::function<void(Restored)> callback) {
    // Asks for the machine without creating it; a restore before the start has made one is
    // answered with Failed.
    PublishingIAP* purchases = thePurchases->get();
    auto* underWay = purchases ? purchases->state<StateRestoring>() : nullptr;
    // The new callback replaces the old one, and the restore under way answers that one.
    if (underWay) return underWay->answer(std::move(callback));  // he has grown impatient
    if (!purchases || !purchases->state<StateReady>()) return callback(Restored::Failed);
    purchases->toState(std::make_shared<StateRestoring>(std::move(callback)));
}

Value PublishingIAP::offeredProduct(int32_t typeId) {
    PublishingIAP* purchases = thePurchases->get();
    // None as long as the store is starting or where there is none, which makes the prices fall
    // back to dollars.
    if (!UsesStore() || !purchases || purchases->state<StateInitializing>()) return {};
    Value product = StoreService::product(std::to_string(typeId));
    return product["available"].flag() ? product : Value();
}

void PublishingIAP::ProcessPurchase(const Value& payment) {
    Helpers::Log("PublishingIAP - On Process!");
    qa("onProcessPurchase");
    // Whether this finishes a purchase, restores something or waits depends on the current state.
    state<ParentState>()->paid(payment);
}

// A buyer who stumbles must not hold up the money.
void PublishingIAP::tell(const std::function<void(IIAPDelegate&)>& news) {
    // The local copy keeps the buyer alive through the call, even if his purchase is ended
    // meanwhile.
    if (Buyer buyer = _purchaseDelegate) guard("a buyer", [&] { news(*buyer); });
}

void PublishingIAP::endPurchase() {
    // Told before the reset, after which tell would reach nobody.
    tell(&IIAPDelegate::onTranscationEnd);
    _purchaseDelegate.reset();
}

#pragma once

#include <deque>

#include "base/life/world.hpp"
#include "features/store/purchase/iap_delegate.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "framework/states/state_machine.hpp"

// Buys the rows of "iaps" for money, one at a time: the server opens a log, the platform's store takes the payment,
// and the server pays out for the receipt. The store hears that all is done only when the server has answered, so a
// payment that was cut off comes again at the next start and is paid out then. It shows nothing itself.
class PublishingIAP : public StateMachine {
public:
    using IIAPDelegate = ::IIAPDelegate;
    using Buyer = std::shared_ptr<IIAPDelegate>;

    static PublishingIAP& Initialize(Action callback);  // when the store is ready, or has failed to be
    static PublishingIAP& Singleton();
    static inline const PerWorld<Event<>> InitCallback;

    // `purchaseData` goes into the server's log; `processData`, all texts, goes with the receipt.
    static void Purchase(int32_t typeId, Buyer buyer, const Map& purchaseData = {}, const Map& processData = {});
    static Map WithTexts(const Map& processData, const Map& purchaseData);  // a copy, with the other's entries too

    // The server has paid out for a payment that came unasked.
    static inline const PerWorld<Event<const ServerRequest&>> OnPurchaseRestored;
    enum class Restored { Nothing, Something, Failed };  // the last when the store could not be asked
    static void RestoreIOS(std::function<void(Restored)> callback);

    // In the store's words and currency where it is ready to say, else in dollars.
    enum class PriceType { Charged, Value };
    static Text FormattedPrice(int32_t typeId, PriceType priceType);
    static Text LocalizedValue(int32_t typeId, float valueUSD);
    static float LocalCurrencyPrice(int32_t typeId);
    static int32_t DiscountPercent(int32_t typeId);
    static std::pair<Text, Text> getCurrencySymbols(std::string_view price);  // before and behind its digits

    static bool IsMobileStorePlatform();
    // Also a desktop has one, when it brings the practice store.
    static bool UsesStore();

private:
    class ParentState;
    class StateInitializing;
    class StateInitializeFailed;
    class StateReady;
    class StateBuying;
    class StateServerProcessing;
    class StateRestoreNative;
    class StateRestoring;

    static Value offeredProduct(int32_t typeId);  // none unless the store is ready to sell it

    void ProcessPurchase(const Value& payment);
    void tell(const std::function<void(IIAPDelegate&)>& news);
    void endPurchase();

    int32_t _typeId = 0, _logId = 0;
    Buyer _purchaseDelegate;
    AskedFrom _askedFrom;  // the store's sheet does not follow who has left
    Map _purchaseData, _processData;
    std::deque<Value> _waitingPayments;  // that came while it was busy
};

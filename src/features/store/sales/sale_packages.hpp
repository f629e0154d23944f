#pragma once

#include <map>
#include <optional>

#include "base/life/world.hpp"
#include "common/localization/string_localized.hpp"
#include "engine/scene/component.hpp"
#include "features/store/sales/sale.hpp"

class ServerRequest;

// Who buys a sale hears exactly one of these.
class IBuySalePackageDelegate {
public:
    virtual ~IBuySalePackageDelegate() = default;
    virtual void onSaleExpired() = 0;
    virtual void onMaxBuys() = 0;
    virtual void onSuccess(const ServerRequest& reply, const Value& args) = 0;  // what a store has sold, or none
    virtual void onFail() = 0;
    virtual void onAlreadyBuying() { onFail(); }  // it or another purchase is still on its way
    virtual void onCancelled() { onFail(); }      // by himself, so there is nothing to explain
    virtual void onCannotAffordZML(const TabulonMLPtr& cost) = 0;
};

// The player's sales, on the screens that offer them. They outlive the screen; the next that opens fetches them anew if
// they are older than five minutes, or from before midnight. The component shows nothing itself.
class SalePackages : public Component {
    REGISTERED_CLASS
public:
    using Sale = SalePackage;
    using SalePtr = std::shared_ptr<Sale>;
    using Packages = std::vector<SalePtr>;
    using IBuySalePackageDelegate = ::IBuySalePackageDelegate;
    class SalePackagePurchase;
    class SalePackageClaim;

    static bool ready() { return LastCheck() > 0; }
    static int32_t LastCheck();
    void checkPackages(Action done = {});
    void getPackages(std::function<void(const Packages&)> callback);  // after the screen's first fetch, if it needs one
    // For a tap on offers: in the first lobby of a visit the player may be quicker than they are.
    static void whenThere(Action open);
    Event<const SalePtr&> onSaleAdded;
    Event<> onSalesReady;  // after each fetch

    static Packages salePackages();  // and forgets those that have expired
    static Packages activeSalePackages();
    // The highest priority first, then the earliest end; no end counts as the earliest.
    static Packages salePackagesSorted();
    static Packages activeSalePackagesSorted();

    // Each of these may find none.
    using Themes = std::optional<std::vector<int32_t>>;
    static SalePtr getSpecificSale(int32_t id);
    static SalePtr nextEndingSale();
    // Whether a sale that runs has more for the price of one that never ends. That one rests meanwhile.
    static bool hasFuller(const Sale& lasting);
    static SalePtr SortForFeatureSale(const Themes& themes = {});  // by priority, then by discount
    static SalePtr SortForAnchorSale(const Themes& themes = {});   // the one after that
    static SalePtr SortForFeaturedOld();                           // of those above ten dollars, the best bargain

    // `processData` goes with the receipt, and then the purchase's data too.
    static void buy(int32_t id, std::shared_ptr<IBuySalePackageDelegate> buyer, const Map& purchaseData = {},
                    const std::optional<Map>& processData = {});
    static bool hasRecoverablePackage();  // paid for, but not handed over

    static StringLocalized SaleExpiredLocalized() { return StringLocalized("sale_expired"); }
    static StringLocalized SaleMaxmiumLocalized() { return StringLocalized("sale_maximum_purchased"); }

private:
    void onCreated() override;
    static Packages gotPackages(const ServerRequest& reply);  // the new ones
    void doneWaiting();

    bool waitingForPackages = true;
    std::vector<std::function<void(const Packages&)>> waitCallbacks;
};

// Claims the instalments that are due, one after the other. Making one starts it, and nobody keeps it.
class SalePackages::SalePackageClaim {
public:
    // `payoutAndContinue` shows what a reply has "paid", and then calls what it is given.
    using Payout = std::function<void(const ServerRequest& reply, Action next)>;
    SalePackageClaim(Payout payoutAndContinue, Action callback);

    // Whether the player's row of "sale_packages" has one to claim. After the last one's time there are none any more.
    static bool isDue(const TabulonRow& row);

private:
    void claimNext();

    Payout payoutAndContinue;
    Action callback;
    std::vector<int32_t> salesSync;
    size_t syncIndex = 0;
};

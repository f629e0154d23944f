#pragma once

#include "data/live/row.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "framework/states/state_machine.hpp"

class SalePackage;
class ServerRequest;

// One offer of the shop, from a row of "shop_items" or from a sale. Whether it costs money, a currency or the watching
// of an advertisement, its users see the same: a price, a payout, whether it can be had, and `buy`.
//
//   auto offer = std::make_shared<ShopItem>(12);
//   offer->buy([](const TabulonMLPtr& payout, const ServerRequest&) { … }, [] { … });
//
// A purchase keeps its offer and comes to its end, also when the owner has dropped or disposed it.
class ShopItem : public StateMachine, public std::enable_shared_from_this<ShopItem> {
public:
    enum class ItemType { Sale, AdView, IAP, ZML, None };

    ShopItem();
    explicit ShopItem(int32_t id);  // 0 is no offer
    explicit ShopItem(TypeRowPtr type);
    explicit ShopItem(std::shared_ptr<SalePackage> sale);
    void dispose() override;

    // What it is.
    int32_t id() const;  // of its row, else of its sale
    const TypeRowPtr& type() const { return _type; }
    const TabulonRowPtr& row() const { return _row; }  // the player's, with his "buys"
    ItemType offeringType() const { return _offeringType; }
    static ItemType PricingOf(const TypeRow& type);
    TypeRowPtr iap() const;
    const std::shared_ptr<SalePackage>& sale() const;  // or none
    int32_t getInt(std::string_view column) const { return _type ? _type->getInt(column) : 0; }
    int32_t sortOrder() const { return rank("sort_order", "sort_order"); }
    int32_t priority() const { return rank("_priority", "priority"); }
    int32_t startTime() const;  // of a sale, else -1
    int32_t endTime() const;

    // What is shown of it.
    Text name() const;  // of its row, else of what its sale sells
    Text picture() const;
    const Text& price() const;
    const Text& value() const;
    int32_t discount() const;            // percent
    const TabulonMLPtr& payout() const;  // empty when it pays nothing
    const TabulonMLPtr& cost() const;    // none unless a rule is its price
    // For displays to bind to. Expressions are boxed; "shop_item" is a Ref<ShopItem>.
    const Map& displayContent() const { return _displayContent; }
    using Description = std::function<void(const TabulonMLPtr& payout, const TypeRowPtr& type, const TypeRowPtr& iap)>;
    void showDescription(const Description& callback) const;  // a sale has none

    // Whether it can be had. It follows the player's row, its sale and its placement by itself; its requirement only
    // after `activateListeners`.
    bool available() const;
    bool bought() const;  // as often as he may; a sale that has ended is not
    void checkAvailable();
    void activateListeners();
    const TabulonMLPtr& reqMl() const;
    Event<> onUpdateAvailablilty;
    Event<TabulonML&> onUpdateZML;
    Event<> onNewPrice;  // the tables have changed it, which came to light as he wanted to buy
    // The rules of a row alone, by which the practice server judges too.
    static bool IsOnSale(const TypeRow& type, int32_t buys, TabulonML* requirement);
    static TabulonMLPtr RequirementOf(const TypeRow& type);  // or none

    // One of the two is called, once; a failure that the player did not cause is also told to him. While a purchase is
    // on its way, or waits for its currency, another of the same offer fails at once and changes nothing. An offer
    // without a price never answers, nor does one that waits for its currency when the screen goes.
    using Success = std::function<void(const TabulonMLPtr& payout, const ServerRequest& reply)>;
    void buy(Success onSuccess, Action onFailure = {}, bool convertItems = false, const Map& purchaseData = {});
    bool buying() const;  // one is on its way
    const Map& extraPurchaseData() const { return _extraPurchaseData; }
    const Value& args() const;  // what the store said of the last sale that was bought

private:
    class ParentState;
    class StateSale;
    class StateIAP;
    class StateAdView;
    class StateZML;

    void setUp(std::shared_ptr<ParentState> kind);
    int32_t rank(std::string_view key, std::string_view column) const;

    TypeRowPtr _type;
    TabulonRowPtr _row;
    Map _displayContent, _extraPurchaseData;
    ItemType _offeringType = ItemType::None;
    bool _disposed = false;
    std::shared_ptr<ParentState> _kind;  // its one state, which it can still ask when it has left it
};

using ShopItemPtr = std::shared_ptr<ShopItem>;

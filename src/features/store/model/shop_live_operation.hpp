#pragma once

#include "features/liveops/core/live_operation.hpp"
#include "features/store/model/shop.hpp"

// A shop that is open for a while: the one that its row of "lo_shop" names. The server stocks it anew for the player,
// once for each occurrence. With nothing to sell it leaves the lobby. It never raises `onReady`.
class ShopLiveOperation : public LiveOperation {
    REGISTERED_CLASS
public:
    void init(ScheduledItem& item, Registry& registry) override;
    void prepare() override;
    void changePlayer() override;

    const TypeRowPtr& loShop() const { return _liveOpTypeRow; }  // or none
    int32_t shopId() const { return loShop() ? loShop()->getInt("shops") : 0; }
    std::vector<ShopItemPtr> shopItems() const;  // none until it is set up

protected:
    virtual void setupShop();
    std::unique_ptr<Shop> _shop;

private:
    void afterSetUp(const ServerRequest& reply);
    void setUpWithSales();

    bool _asking = false;
};

// A shop in which one thing is swapped for another. Its data names what a screen shall show beside it.
class ShopConversionLiveOperation : public ShopLiveOperation {
    REGISTERED_CLASS
public:
    std::vector<Map> items() const;                            // its "currency_tray"
    TabulonRowPtr itemOne() const { return named("item_1"); }  // the player's rows, or none
    TabulonRowPtr itemTwo() const { return named("item_2"); }
    Event<> onFinished;  // whenever a count finds nothing left

private:
    void setupShop() override;
    TabulonRowPtr named(std::string_view key) const;
};

#pragma once

#include "features/store/offers/shop_item.hpp"

// The rows of "shop_items" that name one "shop", in their order, and how many of them can be had.
class Shop : public Tracked {
public:
    explicit Shop(int32_t id, bool autoActivateEvents = false);

    int32_t id() const { return _id; }
    const std::vector<ShopItemPtr>& shopItems() const { return _shopItems; }
    int32_t availableItems() const { return _availableItems; }  // at the last count

    void updateItemCount();
    Event<> onItemsUpdated;  // after each count
    // From the one to the other it counts by itself, whenever an item comes or goes.
    void activateEvents();
    void dispose();

private:
    int32_t _id;
    std::vector<ShopItemPtr> _shopItems;
    int32_t _availableItems = 0;
    bool _eventsActive = false;
};

// A row of "shop_categories", which is open while its "req_ml" is met, or always.
class ShopCategory : public Tracked {
public:
    explicit ShopCategory(TypeRowPtr type);

    const TypeRowPtr& type() const { return _type; }
    bool isAvailable() const { return !_req || _req->canAfford(); }
    Event<ShopCategory&> onUpdateAvailable;  // from `enableListeners` until `dispose`
    void enableListeners();
    void dispose();

private:
    void updateProgress();

    TypeRowPtr _type;
    TabulonMLPtr _req;
    bool _available = false, _listeners = false;
};

// Hands over, at once, the offers that some data names. What that says of their place and number is for the caller.
class ShopUE {
public:
    ShopUE(const Map& data, const std::function<void(const std::vector<ShopItemPtr>&)>& onItemsLoaded);

    const Text& placement() const { return _placement; }
    int32_t itemsMax() const { return _itemsMax; }  // or -1

private:
    Text _placement;
    int32_t _itemsMax;
};

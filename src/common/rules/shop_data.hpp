#pragma once

#include <memory>
#include <vector>

#include "base/value/value.hpp"

class ShopItem;
using ShopItemPtr = std::shared_ptr<ShopItem>;

// The way to the shop's offers, which the shop brings when the game starts. Without it nothing is on sale.
class ShopLink {
public:
    static ShopLink& current();
    static void use(std::unique_ptr<ShopLink> link);

    struct Sale {
        int32_t theme = 0, id = 0;
    };
    virtual ~ShopLink() = default;
    virtual std::vector<Sale> sales() { return {}; }  // of the open screen, sorted
    virtual ShopItemPtr itemOf(const Sale&) { return nullptr; }
    virtual ShopItemPtr item(int32_t /*shopItemId*/) { return nullptr; }
    virtual bool available(const ShopItem&) { return false; }
    virtual int32_t priority(const ShopItem&) { return 0; }
};

// What a dialog, a tab or an icon of the shop offers, from the data that its row keeps: sales by theme or id, shop
// items by id, and whole categories of them.
namespace Helpers {
// The older keys begin with "_" and offer all they name, in order.
std::vector<ShopItemPtr> ParseShopData(const Map& data);
// Leaves out what is not to be had, and sorts: priority -1 first, then the highest.
std::vector<ShopItemPtr> ParseShopData1(const Map& data);
}  // namespace Helpers

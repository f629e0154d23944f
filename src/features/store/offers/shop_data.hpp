#pragma once

#include "features/store/offers/shop_item.hpp"

// What a dialog, a tab or an icon of the shop offers, from the data that its row keeps: sales by theme or id, shop
// items by id, and whole categories of them.
namespace Helpers {
// The older keys begin with "_" and offer all they name, in order.
std::vector<ShopItemPtr> ParseShopData(const Map& data);
// Leaves out shop items that are not to be had, but keeps all sales. Sorts: priority -1 first, then the highest.
std::vector<ShopItemPtr> ParseShopData1(const Map& data);
}  // namespace Helpers

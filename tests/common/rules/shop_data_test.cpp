/*
 * Shop data from a server is turned into a list of items, in an older form with underscored keys
 * and a newer one. The parsers reach the shop through ShopLink, so the test puts in its own Shop
 * first, whose numbers tell sales from items.
 */
#include "common/rules/shop_data.hpp"

#include "tests/common/common_test.hpp"

using testing::ElementsAre;

// An offer is known by its number: items are what the data says, sales begin at 1000.
class ShopItem {
public:
    int32_t number;
};

namespace {
struct Shop : ShopLink {
    // The pairs are theme and id, so theme 3 belongs to sale 9.
    std::vector<Sale> sales() override { return {{1, 7}, {2, 8}, {3, 9}}; }
    ShopItemPtr itemOf(const Sale& sale) override { return std::make_shared<ShopItem>(ShopItem{1000 + sale.id}); }
    ShopItemPtr item(int32_t id) override { return std::make_shared<ShopItem>(ShopItem{id}); }
    bool available(const ShopItem& item) override { return item.number != 5; }
    int32_t priority(const ShopItem& item) override { return item.number == 4 ? -1 : item.number; }
};

std::vector<int32_t> numbers(const std::vector<ShopItemPtr>& items) {
    std::vector<int32_t> all;
    for (auto& item : items) all.push_back(item->number);
    return all;
}
}  // namespace

class ShopData : public CommonTest {};

TEST_F(ShopData, NamesSalesItemsAndCategories) {
    ShopLink::use(std::make_unique<Shop>());
    table("shop_items", R"({"4": {"id": 4, "active": 1, "category": 2}, "5": {"id": 5, "active": 1, "category": 2},
                            "6": {"id": 6, "active": 0, "category": 2}})");
    Map old{
        {"_sale_themes", List{3, 1}}, {"_sale_ids", List{7}}, {"_shop_items", List{20}}, {"_shop_categories", List{2}}};
    // Theme 1 and id 7 mean the same sale, which appears once. Item 6 is inactive and left out,
    // but 5 stays though it is not available.
    EXPECT_THAT(numbers(Helpers::ParseShopData(old)), ElementsAre(1007, 1009, 20, 4, 5));
    Map now{{"sale_ids", List{8}}, {"shop_items", List{20, 20}}, {"shop_item", 30}, {"shop_categories", List{2}}};
    // Here 5 is left out as unavailable. Item 4 with priority -1 comes first, the rest by falling
    // priority, and the repeated 20 is kept.
    EXPECT_THAT(numbers(Helpers::ParseShopData1(now)), ElementsAre(4, 1008, 30, 20, 20));
    EXPECT_TRUE(Helpers::ParseShopData1({{"shop_items", "x"}, {"shop_item", "y"}}).empty());
}

#include "features/store/offers/shop_data.hpp"

#include "base/value/convert.hpp"
#include "common/base/dictionary_extensions.hpp"
#include "data/types/type_select.hpp"
#include "features/store/sales/sale_packages.hpp"
#include "framework/screens/context.hpp"

namespace {
struct Wanted {
    std::vector<int32_t> saleThemes, saleIds, items;
};
bool contains(const std::vector<int32_t>& ids, int32_t id) {
    return std::find(ids.begin(), ids.end(), id) != ids.end();
}

std::vector<int32_t> numbers(const Map& data, std::string_view key) {
    return DictionaryExtensions::GetInts(data, key).value_or(std::vector<int32_t>());
}
void addCategories(const std::vector<int32_t>& categories, std::vector<int32_t>& items) {
    TypeTablePtr table = TypeSelect::Select("shop_items");
    for (int32_t category : categories)
        for (TypeRow& row : table)
            if (row.getInt("active") == 1 && row.getInt("category") == category) items.push_back(row.id());
}

// Sales first.
enum class Items { All, Available };
std::vector<ShopItemPtr> offers(const Wanted& wanted, Items which) {
    std::vector<ShopItemPtr> found;
    if (Context::Get<SalePackages>())
        for (const SalePackages::SalePtr& sale : SalePackages::salePackagesSorted())
            if (contains(wanted.saleThemes, sale->theme()) || contains(wanted.saleIds, sale->id()))
                found.push_back(std::make_shared<ShopItem>(sale));
    for (int32_t id : wanted.items) {
        auto item = std::make_shared<ShopItem>(id);
        if (item->type() && (which == Items::All || item->available())) found.push_back(item);
    }
    return found;
}
}  // namespace

std::vector<ShopItemPtr> Helpers::ParseShopData(const Map& data) {
    Wanted wanted{numbers(data, "_sale_themes"), numbers(data, "_sale_ids"), numbers(data, "_shop_items")};
    addCategories(numbers(data, "_shop_categories"), wanted.items);
    return offers(wanted, Items::All);
}

std::vector<ShopItemPtr> Helpers::ParseShopData1(const Map& data) {
    Wanted wanted{numbers(data, "sale_themes"), numbers(data, "sale_ids"), numbers(data, "shop_items")};
    if (auto item = Convert::integer32(DictionaryExtensions::Get(data, "shop_item")); item && data.has("shop_item"))
        wanted.items.push_back(*item);
    addCategories(numbers(data, "shop_categories"), wanted.items);

    std::vector<ShopItemPtr> found = offers(wanted, Items::Available);
    std::stable_sort(found.begin(), found.end(), [](auto& a, auto& b) {
        int32_t first = a->priority(), second = b->priority();
        return first != second && (first == -1 || (second != -1 && first > second));
    });
    return found;
}

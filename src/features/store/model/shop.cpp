#include "features/store/model/shop.hpp"

#include "base/value/convert.hpp"
#include "data/types/type_select.hpp"
#include "features/store/offers/shop_data.hpp"

Shop::Shop(int32_t id, bool autoActivateEvents) : _id(id) {
    for (const TypeRowPtr& row : TypeSelect::Select("shop_items")->where("shop", "=", id)->sort("sort_order"))
        _shopItems.push_back(std::make_shared<ShopItem>(row));
    if (autoActivateEvents) activateEvents();
    updateItemCount();
}

void Shop::updateItemCount() {
    _availableItems = static_cast<int32_t>(std::ranges::count_if(_shopItems, &ShopItem::available));
    onItemsUpdated();
}

void Shop::activateEvents() {
    if (std::exchange(_eventsActive, true)) return;
    for (const ShopItemPtr& item : _shopItems) item->onUpdateAvailablilty.add(this, &Shop::updateItemCount);
}

void Shop::dispose() {
    _eventsActive = false;
    for (const ShopItemPtr& item : _shopItems) item->onUpdateAvailablilty.removeAll(this);
}

ShopCategory::ShopCategory(TypeRowPtr type)
    : _type(std::move(type)), _req(ShopItem::RequirementOf(*_type)), _available(isAvailable()) {}

void ShopCategory::enableListeners() {
    if (!_req || std::exchange(_listeners, true)) return;
    _req->onProgress.add(this, [this](TabulonML&) { updateProgress(); });
    _req->activateEvents();
}

void ShopCategory::updateProgress() {
    bool available = isAvailable();
    if (std::exchange(_available, available) != available) onUpdateAvailable(*this);
}

void ShopCategory::dispose() {
    if (std::exchange(_listeners, false)) _req->dispose();
}

ShopUE::ShopUE(const Map& data, const std::function<void(const std::vector<ShopItemPtr>&)>& onItemsLoaded)
    : _placement(Convert::text(data["ue_placement"])),
      _itemsMax(data.has("items_max") ? Convert::needInteger32(data["items_max"]) : -1) {
    if (onItemsLoaded) onItemsLoaded(Helpers::ParseShopData1(data));
}

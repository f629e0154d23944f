#include "features/store/stockup/modal_shop_stockup_powerups.hpp"

#include "common/base/dictionary_extensions.hpp"
#include "common/game/session.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"

const ClassInfo ModalShopStockupPowerup::info("ModalShopStockupPowerup", &ModalShopStockup1::info,
                                              makes<ModalShopStockupPowerup>());
const ClassInfo ModalShopStockupPowerupsIAP::info("ModalShopStockupPowerupsIAP", &ModalShopStockupPowerup::info,
                                                  makes<ModalShopStockupPowerupsIAP>());

void ModalShopStockupPowerup::Make(Step<ModalShopStockupPowerup> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalShopStockupPowerup>(std::move(initialization), prefabKey);
}

ShopItemPtr ModalShopStockupPowerup::findClosestItem(const Candidates& items) const {
    return items.empty() ? nullptr : items.front();
}

ModalShopStockup1::Candidates ModalShopStockupPowerupsIAP::candidates(Slot slot) const {
    int64_t category = data().value_or(Map())["shop_category"].integer();
    std::multimap<int64_t, TypeRowPtr> inOrder;
    for (TypeRow& row : TypeSelect::Select("shop_items")) {
        if (row.getInt("active") != 1 || !row.hasColumn("categories")) continue;
        Value categories = row.getJson("categories");
        const Map* place = categories[0].ifMap();
        if (!place || (*place)["slot"].integer() != static_cast<int>(slot)) continue;
        auto named = DictionaryExtensions::GetInts(*place, "shop_categories").value_or(std::vector<int32_t>());
        if (std::ranges::count(named, category) > 0) inOrder.emplace((*place)["stockup_num"].integer(), row.shared());
    }
    Candidates found;
    for (auto& [number, row] : inOrder) found.push_back(std::make_shared<ShopItem>(row));
    return found;
}

// The two that daub are the ones that count.
bool ModalShopStockupPowerupsIAP::HasLowPowerUps() {
    TabulonRowSet& powerUps = *(*Game::Me())["power_ups"];
    if (powerUps.where("amount", "=", 0)->count() == 0) return false;
    float daubing = powerUps.where("id", "=", 1)->sum("amount") + powerUps.where("id", "=", 3)->sum("amount");
    return std::lround(daubing) < Helpers::settingInt("low_power_ups_threshold", 0);
}

#include "features/store/sale_dialogs/modal_sales.hpp"

#include "features/store/offers/shop_data.hpp"
#include "features/store/tiles/chicklet_shop_item1.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "lobby/pregame/dialogs/modal_pre_game.hpp"

const ClassInfo ModalSales::info("ModalSales", &MonoModalAnimated::info, makes<ModalSales>(),
                                 {field("_tray", &ModalSales::_tray),
                                  field("_featuredChicklet", &ModalSales::_featuredChicklet),
                                  field("_featuredChickletIndex", &ModalSales::_featuredChickletIndex)});

void ModalSales::Make(Step<ModalSales> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalSales>(std::move(initialization), prefabKey);
}

void ModalSales::make() {
    MonoModalAnimated::make();
    std::vector<ShopItemPtr> items = Helpers::ParseShopData1(data().value_or(Map()));
    std::erase_if(items, [](auto& item) { return !item->available(); });
    bool overPreGame =
        std::ranges::any_of(OpenModals(), [](auto& open) { return dynamic_cast<ModalPreGame*>(open.get()); });
    if (items.empty() || overPreGame) return closeNoAnimation();

    ShopItemPtr featured;
    if (_featuredChicklet && _featuredChickletIndex < std::ssize(items)) {
        featured = items.front();
        std::rotate(items.begin(), items.begin() + 1, items.begin() + 1 + _featuredChickletIndex);
    }
    _tray->fillWith<ChickletShopItem1>(
        items, [this](ChickletShopItem1& tile, const ShopItemPtr& item) { tile.initShopItem(item, type()); },
        [&](const ShopItemPtr& item) {
            return item == featured ? _featuredChicklet.get()->copy().get<ChickletShopItem1>() : nullptr;
        });
}

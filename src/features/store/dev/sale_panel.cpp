/*
 * Shows one active sale at a time in the `SaleDisplayBase` on the same object, whose two paging
 * callbacks lead back into `turn`. The list is fetched anew at each turn, so only the page number
 * is kept.
 */
#include "base/value/json.hpp"
#include "engine/scene/object.hpp"
#include "features/store/offers/shop_item.hpp"
#include "features/store/sale_dialogs/sale_display_base.hpp"
#include "framework/screens/context.hpp"

namespace {
// Lets the panel beside it page through the sales that can be had.
class SalePanelSample : public Component {
    REGISTERED_CLASS

    void onStarted() override {
        if (Context::Get<SalePackages>()) turn(0);
    }
    void turn(int by) {
        SalePackages::Packages sales = SalePackages::activeSalePackagesSorted();
        if (sales.empty()) return;
        // Adding the size keeps the left side from going negative: with 3 sales, a step of -1 from
        // page 0 gives (0 - 1 + 3) % 3 = 2. The remainder also brings a page back into range when
        // the list has become shorter.
        _page = (_page + by + std::ssize(sales)) % std::ssize(sales);
        const SalePackages::SalePtr& sale = sales[static_cast<size_t>(_page)];
        object().get<SaleDisplayBase>()->setupSale(
            sale, [this] { turn(-1); }, [this] { turn(1); }, Json::write(Map{{"sprite", ShopItem(sale).picture()}}));
    }

    int64_t _page = 0;
};
const ClassInfo SalePanelSample::info("SalePanelSample", &Component::info, makes<SalePanelSample>());
}  // namespace

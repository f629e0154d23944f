#include "features/store/model/shop_live_operation.hpp"

#include "base/value/contents.hpp"
#include "base/value/convert.hpp"
#include "common/base/dictionary_extensions.hpp"
#include "common/game/session.hpp"
#include "data/user/user.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/store/sales/sale_packages.hpp"
#include "framework/screens/context.hpp"
#include "net/commands/live/operations.hpp"

const ClassInfo ShopLiveOperation::info("ShopLiveOperation", &LiveOperation::info, makes<ShopLiveOperation>());
const ClassInfo ShopConversionLiveOperation::info("ShopConversionLiveOperation", &ShopLiveOperation::info,
                                                  makes<ShopConversionLiveOperation>());

void ShopLiveOperation::init(ScheduledItem& item, Registry& registry) {
    LiveOperation::init(item, registry);
    _liveOpTypeRow = typeRow("lo_shop");
    if (!loShop()) return;
    _reqML = loShop()->getZML("req_ml");
    setupDisplayContent();
}

void ShopLiveOperation::prepare() {
    LiveOperation::prepare();
    if (!active() || !loShop()) return;
    if (hasReset()) return setUpWithSales();
    if (std::exchange(_asking, true)) return;
    Server::LiveOpsSetupShop(shopId(), contentId(),
                             whileAlive(this, [this](const ServerRequest& reply) { afterSetUp(reply); }));
}

void ShopLiveOperation::changePlayer() {
    LiveOperation::changePlayer();
    _shop.reset();
    _asking = false;
}

void ShopLiveOperation::afterSetUp(const ServerRequest& reply) {
    _asking = false;
    if (!reply.wasSuccessful()) return tryAgainLater();
    setReset();
    setUpWithSales();
}

// Its items may be sales, and those that the game holds may be older than this shop.
void ShopLiveOperation::setUpWithSales() {
    Action setUp = whileAlive(this, [this] { setupShop(); });
    auto* sales = Context::Get<SalePackages>();
    if (!sales) return setUp();
    if (SalePackages::ready() && SalePackages::LastCheck() < startTime()) return sales->checkPackages(setUp);
    sales->getPackages([setUp](const SalePackages::Packages&) { setUp(); });
}

// The rules of its items ask for what runs. When the game has slept, the one before may not have noticed its end yet.
void ShopLiveOperation::setupShop() {
    if (thread())
        for (LiveOperation* one : LiveOps::FindItemsByThread(thread()->id(), LiveOps::Which::All)) one->endTryAction();
    _shop = std::make_unique<Shop>(shopId(), true);
    if (_shop->availableItems() == 0) leaveLobby();
}

std::vector<ShopItemPtr> ShopLiveOperation::shopItems() const {
    return _shop ? _shop->shopItems() : std::vector<ShopItemPtr>();
}

// Swapping

void ShopConversionLiveOperation::setupShop() {
    ShopLiveOperation::setupShop();
    _shop->onItemsUpdated.add(this, [this] {
        if (_shop->availableItems() == 0) onFinished();
    });
}

std::vector<Map> ShopConversionLiveOperation::items() const {
    std::vector<Map> tray;
    for (const Value& entry : DictionaryExtensions::GetList(data(), "currency_tray")) tray.push_back(mapIn(entry));
    return tray;
}

TabulonRowPtr ShopConversionLiveOperation::named(std::string_view key) const {
    TabulonRowPtr row;
    if (const Map* names = data()[key].ifMap())
        for (auto& [rowSet, rowKey] : *names)
            if (TabulonRowSet* rows = (*Game::Me())[rowSet]) row = rows->getOrCreateKey(Convert::text(rowKey));
    return row;
}

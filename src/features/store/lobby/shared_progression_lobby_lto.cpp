#include "features/store/lobby/shared_progression_lobby_lto.hpp"

#include "base/log/log.hpp"
#include "common/templates/templates.hpp"
#include "features/store/offers/offer_view.hpp"
#include "features/store/offers/shop_data.hpp"
#include "features/store/sales/sale_packages.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/screens/context.hpp"

using OfferPlace = SharedProgressionLobbyLTO;
using OfferIcon = ChickletProgressionLobbyLTO;

const ClassInfo OfferPlace::info("SharedProgressionLobbyLTO", &MonoStateMachine::info, makes<OfferPlace>(),
                                 {field("_iconParent", &OfferPlace::_iconParent)});
const ClassInfo OfferIcon::info("ChickletProgressionLobbyLTO", &MonoChicklet::info, makes<OfferIcon>(), {},
                                {method("onClick", &OfferIcon::onClick)});

namespace {
const DialogSample behindTheIcon("modal_limited_time_offer_progression_default", nullptr);
}

OfferPlace* OfferPlace::Make() {
    return Helpers::Create<OfferPlace>("shared/sharedProgressionLobbyLTO");
}

void OfferPlace::setUpContent(const List& chickletObjects) {
    _chickletObjects = chickletObjects;
    toState<StateEmpty>();
    if (auto* sales = Context::Get<SalePackages>())
        _salesReady = sales->onSalesReady.add(this, &OfferPlace::findOffers);
    if (SalePackages::ready()) findOffers();

    // A sale does not say that its time is over.
    _watch.dispose();
    _watch = TickingTimer(this, 1, [this] {
        if (_shown) _shown->checkAvailable();
    });
}

void OfferPlace::findOffers() {
    _possibleIcons.clear();
    for (const Value& key : _chickletObjects) {
        TypeRowPtr row = Helpers::GetPrefabRow(key.text());
        if (!row) {
            Log::missing("icon of an offer", std::string(key.text()));
            continue;
        }
        _possibleIcons.push_back({row, Helpers::ParseShopData1(row->getJsonDictionary("data").value_or(Map()))});
        for (const ShopItemPtr& item : _possibleIcons.back().items) {
            item->activateListeners();
            item->onUpdateAvailablilty.add(this, &OfferPlace::refreshIcon);
        }
    }
    refreshIcon();
}

ShopItemPtr OfferPlace::PossibleIcon::shopItem() const {
    auto first = std::ranges::find_if(items, &ShopItem::available);
    return first == items.end() ? nullptr : *first;
}

void OfferPlace::refreshIcon() {
    ShopItemPtr lowest;
    TypeRowPtr row;
    for (const PossibleIcon& icon : _possibleIcons) {
        ShopItemPtr item = icon.shopItem();
        if (!item || (lowest && item->priority() > lowest->priority())) continue;
        lowest = item;
        row = icon.templateRow;
    }
    if (std::exchange(_shown, lowest) == lowest) return;

    _iconParent->destroyChildren();
    if (!lowest) return void(toState<StateEmpty>());
    toState<StateVisible>();
    auto setUp = [this, row, lowest](Object& icon) {
        if (_shown != lowest) return icon.destroy();  // its pack has come too late
        icon.get<OfferIcon>()->init(*row);
        if (auto* view = icon.get<OfferView>()) view->show(*lowest);
    };
    Helpers::CreateSceneObject(row->getString("path"), setUp, _iconParent.get());
}

void OfferIcon::init(const TypeRow& row) {
    _data = row.getJsonDictionary("data");
    if (_data && _data->has("sale_modal")) _saleModalKey = (*_data)["sale_modal"].text();
}

void OfferIcon::onClick() {
    MonoModal::Make(_saleModalKey);
}

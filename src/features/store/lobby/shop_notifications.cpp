#include "common/settings/config.hpp"
#include "engine/scene/object.hpp"
#include "engine/text/label.hpp"
#include "features/store/sales/sale_packages.hpp"
#include "features/store/shop/open_shop.hpp"
#include "services/ads/ad_driver.hpp"
#include "services/ads/places/ad_placement.hpp"

// The badge on the shop's button: how many of the shop's two films can be watched now. With none it is hidden.
class ShopNotifications : public Component {
    REGISTERED_CLASS
    static constexpr int32_t shopAd = 3, highlighterAd = 7;

    void onCreated() override {
        if (Config::HardwarePlatform() == HardwarePlatform::WebGL) return updateCounter();
        AdPlayer::OnLoaded->add(this, &ShopNotifications::setupPlacement);
        setupPlacement();
    }

    void setupPlacement() {
        for (int32_t id : _placementIds) {
            AdPlacement* placement = AdPlayer::IsReady() ? AdPlayer::GetPlacement(id) : nullptr;
            if (!placement || (id != shopAd && id != highlighterAd)) continue;
            _placements.push_back(placement);
            placement->onUpdateAvailable.add(this, &ShopNotifications::updateCounter);
            placement->getDriver().onVideoLoaded.add(this, &ShopNotifications::updateCounter);
        }
        updateCounter();
    }

    void updateCounter() {
        auto count = std::ranges::count_if(_placements, [](auto& film) { return film && film->isAvailable(); });
        _counterDisplay->setText(std::to_string(count));
        object().setActive(count > 0);
    }

    // Authored.
    std::vector<int32_t> _placementIds;
    Ref<Label> _counterDisplay;

    std::vector<Ref<AdPlacement>> _placements;
};

const ClassInfo ShopNotifications::info("ShopNotifications", &Component::info, makes<ShopNotifications>(),
                                        {field("_placementIds", &ShopNotifications::_placementIds),
                                         field("_counterDisplay", &ShopNotifications::_counterDisplay)});

// The lobby's way into the shop.
class LobbyShopFooter : public Component {
    REGISTERED_CLASS
    // On a page of sales that is empty the shop would close again at once.
    void tapShop() {
        Helpers::OpenShop(SalePackages::activeSalePackagesSorted().empty() ? ShopTab::BingoTokens : ShopTab::Sales);
    }
};

const ClassInfo LobbyShopFooter::info("LobbyShopFooter", &Component::info, makes<LobbyShopFooter>(), {},
                                      {method("tapShop", &LobbyShopFooter::tapShop)});

#include "services/ads/places/power_up_dot.hpp"

#include "common/game/session.hpp"
#include "common/settings/config.hpp"
#include "data/user/user.hpp"
#include "features/store/web/webstore.hpp"
#include "services/ads/ad_driver.hpp"
#include "services/ads/places/ad_placement.hpp"

const ClassInfo PowerUpDot::info("PowerUpDot", &Component::info, makes<PowerUpDot>(),
                                 {field("_placementId", &PowerUpDot::_placementId),
                                  field("_checkWebStoreGift", &PowerUpDot::_checkWebStoreGift)});

void PowerUpDot::onCreated() {
    available(false);
    if (Config::HardwarePlatform() != HardwarePlatform::WebGL)
        AdPlayer::IsReady() ? setupPlacement() : (void)AdPlayer::OnLoaded->add(this, &PowerUpDot::setupPlacement);
    if (!_checkWebStoreGift || !Webstore::webstoreEnabled()) return;
    Game::Me()->personal()->onUpdate.add(this, [this](TabulonRow*) { onUpdatedRow(); });
    onUpdatedRow();
}

void PowerUpDot::setupPlacement() {
    if (_placementId > 0) _placement = AdPlayer::GetPlacement(_placementId);
    if (_placement) {
        _placement->getDriver().onVideoLoaded.add(this, &PowerUpDot::onPlacementLoaded);
        _placement->onUpdateAvailable.add(this, &PowerUpDot::onUpdatedRow);  // the last film of the day was watched
    }
    onUpdatedRow();
}

void PowerUpDot::onPlacementLoaded() {
    if (isPlacementReady() || isWebStoreGiftReady()) available(true);
}
void PowerUpDot::onUpdatedRow() {
    available(isWebStoreGiftReady() || isPlacementReady());
}

bool PowerUpDot::isPlacementReady() const {
    return _placement && _placement->isAvailable();
}
bool PowerUpDot::isWebStoreGiftReady() const {
    return _checkWebStoreGift && Webstore::webstoreEnabled() && Webstore::giftIsReady();
}

void PowerUpDot::available(bool available) {
    if (!ending()) object().setActive(available);
}

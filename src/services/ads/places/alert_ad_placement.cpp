#include "base/value/convert.hpp"
#include "common/settings/constants_alerts.hpp"
#include "services/ads/ad_driver.hpp"
#include "services/ads/places/ad_placement.hpp"
#include "services/alerts/alert.hpp"
#include "services/alerts/alert_manager.hpp"

namespace {
// Counts 1 while a placement has a film for the player.
class AlertAdPlacement : public Alert {
public:
    explicit AlertAdPlacement(int32_t placementId) : _placementId(placementId) {
        if (AdPlayer::IsReady())
            bind();
        else
            AdPlayer::OnLoaded->add(this, &AlertAdPlacement::bind);
    }

private:
    void bind() {
        _placement = AdPlayer::IsReady() ? AdPlayer::GetPlacement(_placementId) : nullptr;
        if (!_placement) return;
        recountOn(_placement->getDriver().onVideoLoaded);
        recountOn(_placement->onAdAvailable);
        recountOn(_placement->onUpdateAvailable);
        recountOn(*AdPlayer::onAfterAdWatch);
        updateCount();
    }
    int32_t tabulateCount() override { return _placement && _placement->isAvailable() ? 1 : 0; }

    int32_t _placementId;
    Ref<AdPlacement> _placement;
};

const AlertKind adPlacementKind(Constants::Alerts::AlertAdPlacement, [](const List& parameters) -> AlertPtr {
    return std::make_shared<AlertAdPlacement>(Convert::needInteger32(parameters[0]));
});
}  // namespace

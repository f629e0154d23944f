#include "services/ads/places/ad_watch_button.hpp"

#include "common/settings/config.hpp"
#include "common/settings/settings.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/store/web/webstore.hpp"
#include "services/ads/ad_driver.hpp"
#include "services/ads/places/ad_placement.hpp"

namespace {
using WhenUnavailable = AdWatchButton::UnavailableBehaviour;
using BeforeView = AdWatchButton::BeforeViewBehaviour;
using AfterView = AdWatchButton::AfterViewBehaviour;

const EnumNames<WhenUnavailable> unavailableNames("AdWatchButton.UnavailableBehaviour",
                                                  {{"HideButton", WhenUnavailable::HideButton},
                                                   {"DestroyButton", WhenUnavailable::DestroyButton},
                                                   {"ShowUnavailableArt", WhenUnavailable::ShowUnavailableArt},
                                                   {"DestroyWidget", WhenUnavailable::DestroyWidget}});
const EnumNames<BeforeView> beforeViewNames("AdWatchButton.BeforeViewBehaviour",
                                            {{"ShowSuccessArt", BeforeView::ShowSuccessArt},
                                             {"ShowLoadingArt", BeforeView::ShowLoadingArt},
                                             {"HideButton", BeforeView::HideButton},
                                             {"DestroyButton", BeforeView::DestroyButton},
                                             {"BecomeUnavailable", BeforeView::BecomeUnavailable}});
const EnumNames<AfterView> afterViewNames("AdWatchButton.AfterViewBehaviour",
                                          {{"Reload", AfterView::Reload},
                                           {"ShowSuccessArt", AfterView::ShowSuccessArt},
                                           {"HideButton", AfterView::HideButton},
                                           {"DestroyButton", AfterView::DestroyButton},
                                           {"BecomeUnavailable", AfterView::BecomeUnavailable}});

// Shows an object to players who get advertisements, while they meet the setting "ads_promo_req", or the one that takes
// its place for players of the web store.
class SharedAdPurchasePromo : public Component {
    REGISTERED_CLASS

    void onStarted() override {
        if (!_promoObject) return;
        const char* rule = Webstore::webstoreEnabled() ? "ads_promo_req_with_webstore" : "ads_promo_req";
        if (AdPlayer::IsReady()) _req = Helpers::settingZML(rule);
        _promoObject->setActive(_req && _req->canAfford());
        if (!_req) return;
        _req->onProgress.add(this, [this](TabulonML&) {
            if (_promoObject) _promoObject->setActive(_req->canAfford());
        });
        _req->activateEvents();
    }

    Ref<Object> _promoObject;
    TabulonMLPtr _req;
};
const ClassInfo SharedAdPurchasePromo::info("SharedAdPurchasePromo", &Component::info, makes<SharedAdPurchasePromo>(),
                                            {field("_promoObject", &SharedAdPurchasePromo::_promoObject)});
}  // namespace

const ClassInfo AdWatchButton::info(
    "AdWatchButton", &Component::info, makes<AdWatchButton>(),
    {field("_button", &AdWatchButton::_button), field("_placementID", &AdWatchButton::_placementID),
     field("_unavailableBehaviour", &AdWatchButton::_unavailableBehaviour),
     field("_beforeViewBehaviour", &AdWatchButton::_beforeViewBehaviour),
     field("_afterSuccessfulViewBehaviour", &AdWatchButton::_afterSuccessfulViewBehaviour),
     field("_afterFailedViewBehaviour", &AdWatchButton::_afterFailedViewBehaviour),
     field("_claimMLOnSuccess", &AdWatchButton::_claimMLOnSuccess),
     field("_onSuccessfulView", &AdWatchButton::_onSuccessfulView), field("_onMLPayout", &AdWatchButton::_onMLPayout),
     field("_availableArt", &AdWatchButton::_availableArt), field("_loadingArt", &AdWatchButton::_loadingArt),
     field("_unavailableArt", &AdWatchButton::_unavailableArt), field("_successArt", &AdWatchButton::_successArt)},
    {method("tapButton", &AdWatchButton::tapButton), method("unavailable", &AdWatchButton::unavailable)});

void AdWatchButton::onCreated() {
    if (Config::HardwarePlatform() == HardwarePlatform::WebGL) return object().destroy();
    _button->setSpends(true);  // his time
    _button->onTap.add(this, &AdWatchButton::tapButton);
    AdPlayer::OnLoaded->add(this, &AdWatchButton::setUp);
    setUp();
}

void AdWatchButton::setPlacementID(int32_t id) {
    _placementID = id;
    setUp();
}

void AdWatchButton::setUp() {
    _ap = AdPlayer::IsReady() && _placementID > 0 ? AdPlayer::GetPlacement(_placementID) : nullptr;
    if (_ap) {
        _availability = _ap->onUpdateAvailable.add(this, &AdWatchButton::showWhenAvailable);
        _loads = _ap->getDriver().onVideoLoaded.add(this, &AdWatchButton::showWhenAvailable);
    }
    showWhenAvailable();
}

void AdWatchButton::showWhenAvailable() {
    if (!_offering || !_button) return;
    bool available = _ap && _ap->isAvailable();
    showArt(_availableArt);
    _button->object().setActive(true);
    _button->setInteractable(available);
    object().setActive(available);
}

void AdWatchButton::tapButton() {
    if (!_ap || AdPlayer::IsPlayingAd() || !std::exchange(_offering, false)) return;
    _button->setResting(true);
    BeforeView behaviour = _beforeViewBehaviour;
    showArt(behaviour == BeforeView::ShowSuccessArt      ? _successArt
            : behaviour == BeforeView::ShowLoadingArt    ? _loadingArt
            : behaviour == BeforeView::BecomeUnavailable ? _unavailableArt
                                                         : Ref<Object>());
    if (behaviour == BeforeView::HideButton || behaviour == BeforeView::DestroyButton)
        removeButton(behaviour == BeforeView::DestroyButton);
    _ap->play([button = Ref(this), paid = payout()](AdPlayer::ViewResult result) {
        if (button) return button->viewed(result);
        if (result == AdPlayer::ViewResult::Watched && paid) ModalItemsReceived::Make(paid);  // he has left meanwhile
    });
}

TabulonMLPtr AdWatchButton::payout() const {
    TabulonMLPtr paid = _claimMLOnSuccess && _ap->type()->hasColumn("payout") ? _ap->type()->getZML("payout") : nullptr;
    return paid && !paid->tokens().empty() ? paid : nullptr;
}

void AdWatchButton::viewed(AdPlayer::ViewResult result) {
    constexpr double untilTheNext = 0.5;
    _next = afterSeconds(untilTheNext, [this] { offer(); });
    showArt({});
    if (result != AdPlayer::ViewResult::Watched) return behave(_afterFailedViewBehaviour);
    if (_button) _button->setResting(false);  // its dialog may leave now
    Ref self(this);
    if (TabulonMLPtr paid = payout()) call(_onMLPayout, Value::box(paid));
    if (self) behave(_afterSuccessfulViewBehaviour);
    if (self) call(_onSuccessfulView);
}

void AdWatchButton::offer() {
    _next.stop();
    _offering = true;
    if (_button) _button->setResting(false);
    showWhenAvailable();
}

void AdWatchButton::behave(AfterView behaviour) {
    switch (behaviour) {
        case AfterView::Reload:
            return offer();
        case AfterView::ShowSuccessArt:
            return showArt(_successArt);
        case AfterView::BecomeUnavailable:
            return showArt(_unavailableArt);
        case AfterView::HideButton:
        case AfterView::DestroyButton:
            return removeButton(behaviour == AfterView::DestroyButton);
    }
}

void AdWatchButton::unavailable() {
    _next.stop();
    _offering = false;
    showArt(_unavailableArt);
    if (_unavailableBehaviour == WhenUnavailable::DestroyWidget) return object().destroy();
    if (_unavailableBehaviour != WhenUnavailable::ShowUnavailableArt)
        removeButton(_unavailableBehaviour == WhenUnavailable::DestroyButton);
}

void AdWatchButton::showArt(const Ref<Object>& art) {
    for (const Ref<Object>& other : {_availableArt, _loadingArt, _unavailableArt, _successArt})
        if (other) other->setActive(other.get() == art.get());
}

void AdWatchButton::removeButton(bool forGood) {
    if (_button) forGood ? _button->object().destroy() : _button->object().setActive(false);
}

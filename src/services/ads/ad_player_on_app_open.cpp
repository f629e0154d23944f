/*
 * Decides whether an ad greets the player's return, for two components: one that plays it behind
 * the curtain, and an abstract base with placements for a warm and a cold start. Each settles in
 * as the only one of its kind and sets itself up once the start-up step for ads is completed.
 * After that a gain of focus runs through a row of tests, among them settings, holds, the keyboard
 * and the placement itself. AppOpenAdHolds keeps the holds for both, each with its own copy.
 */
#include "services/ads/ad_player_on_app_open.hpp"

#include "base/life/callback.hpp"
#include "base/time/clock.hpp"
#include "common/rules/payouts.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "engine/run/app_events.hpp"
#include "engine/scene/object.hpp"
#include "engine/ui/input_field.hpp"
#include "features/store/offers/checkout.hpp"
#include "features/store/web/webstore.hpp"
#include "framework/links/deep_link_manager.hpp"
#include "framework/root/game.hpp"
#include "framework/root/start_up.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "net/pipeline/server_time.hpp"
#include "services/ads/places/ad_placement.hpp"
#include "services/support/support_manager.hpp"

const ClassInfo AdPlayerOnAppOpen::info("AdPlayerOnAppOpen", &Component::info, makes<AdPlayerOnAppOpen>());
const ClassInfo AbstractInterOpenAdController::info(
    "AbstractInterOpenAdController", &Component::info, {},
    {field("_warmInteropAdId", &AbstractInterOpenAdController::_warmInteropAdId),
     field("_coldInteropAdId", &AbstractInterOpenAdController::_coldInteropAdId)});

namespace {
// The holds and the suspend flag live beside the component and not in it, so the static calls work
// before it is made.
struct AppOpenAds {
    Ref<AdPlayerOnAppOpen> player;
    Ref<AbstractInterOpenAdController> controller;
    AppOpenAdHolds holds;
    bool suspend = false;
};
PerWorld<AppOpenAds> appOpen;

const StartUp::Wiring appOpenWiring([] { Object::make("AdPlayerOnAppOpen").add<AdPlayerOnAppOpen>(); });

// The first of its kind stays for good, and is told when there are placements to ask for.
template <class T>
void settleIn(T& made, Ref<T>& instance, Action initialize) {
    if (instance) return made.object().destroy();
    instance = &made;
    made.object().survive();
    // The set-up waits for the end of the frame and then for the ads step, and whileAlive guards
    // against a component that has gone by then.
    made.endOfFrame([&made, initialize] {
        StartUp::Progress::whenCompleted(StartUp::Operation::VideoAds, whileAlive(&made, initialize));
    });
}
}  // namespace

void AppOpenAdHolds::followFilms() {
    // A film that is playing thus holds back the next one. Both events also come around a refused
    // play, which keeps claims and releases paired.
    AdPlayer::OnAdPlayStarted->add(this, &AppOpenAdHolds::claim);
    AdPlayer::OnAdPlayComplete->add(this, &AppOpenAdHolds::release);
    disableTillNextResume = false;
}

bool AppOpenAdHolds::allowAd() const {
    TabulonRowPtr personal = Game::Me() ? Game::Me()->personal() : nullptr;
    // Without a player, and so without his personal row, no ad is allowed.
    return !disableTillNextResume && !held() && personal && personal->getInt("dev_disable_interop") == 0;
}

AdPlayerOnAppOpen* AdPlayerOnAppOpen::instance() {
    return appOpen->player.get();
}
void AdPlayerOnAppOpen::claimDisableInterAdThread() {
    appOpen->holds.claim();
}
void AdPlayerOnAppOpen::releaseDisableInterAdThread() {
    appOpen->holds.release();
}
bool AdPlayerOnAppOpen::held() {
    return appOpen->holds.held();
}
void AdPlayerOnAppOpen::disableTillNextResume() {
    // Covers one return: resume() clears it once it has made its decision.
    appOpen->holds.disableTillNextResume = true;
}
bool AdPlayerOnAppOpen::suspend() {
    return appOpen->suspend;
}
void AdPlayerOnAppOpen::setSuspend(bool suspend) {
    appOpen->suspend = suspend;
}

bool AdPlayerOnAppOpen::allowWarmInterOpenAds() {
    // Both settings default to 0, so nothing plays on a return unless each is set to 1.
    return Helpers::settingInt("mediation_app_open_ads_enabled", 0) == 1 &&
           Helpers::settingInt("mediation_app_open_ads_warm", 0) == 1 && appOpen->holds.allowAd();
}

void AdPlayerOnAppOpen::onCreated() {
    settleIn(*this, appOpen->player, [this] { initialize(); });
}

void AdPlayerOnAppOpen::initialize() {
    auto findPlacement = [this] {
        // The id of a row in "ad_placements". If that row is absent, GetPlacement() reports it and
        // the placement stays null.
        constexpr int32_t onComingBack = 17;
        if (AdPlayer::IsReady()) _interopenAdPlacementWarm = AdPlayer::GetPlacement(onComingBack);
    };
    // Tried at once, because OnLoaded may already have been raised.
    findPlacement();
    AdPlayer::OnLoaded->add(this, findPlacement);  // they may come later than the game has waited for them
    appOpen->holds.followFilms();
    AppEvents::current().onFocus.add(this, &AdPlayerOnAppOpen::focusChanged);
}

void AdPlayerOnAppOpen::focusChanged(bool focused) {
    if (!focused) return;
    // With the web store on, the decision waits for the server's reply.
    if (!Webstore::webstoreEnabled()) return resume();
    Webstore::CheckForPurchase(whileAlive(this, [this](const ServerRequest& reply) {
        // With a purchase resume() is not reached, so a block set by disableTillNextResume() also
        // stays in force.
        if (reply["paid"].none()) return resume();
        Checkout::handOver(Helpers::ServerRequestPayout(reply, "paid"), reply, [] {});
    }));
}

// A curtain that is down belongs to a switch of screens, and must not be lifted by a film's end.
void AdPlayerOnAppOpen::resume() {
    // Leaves before the block below is cleared, so the block is kept for a later return.
    if (suspend() || InputField::keyboardShows()) return;
    if (allowWarmInterOpenAds() && _interopenAdPlacementWarm && _interopenAdPlacementWarm->isAvailable() &&
        Game::Context() && ModalScreenTransition::isAway())
        playAd();
    // Cleared after the decision, whether or not an ad was played, so that the block still counts
    // for this return but not for the next.
    appOpen->holds.disableTillNextResume = false;
}

void AdPlayerOnAppOpen::playAd() {
    // The placement is tested again, as it may have gone by the time the curtain is down. Each way
    // out must lift the curtain, so the play's result is ignored: a failed ad uncovers the game
    // just as a watched one does.
    auto covered = [placement = _interopenAdPlacementWarm] {
        if (!placement) return ModalScreenTransition::uncover();
        placement->play([](AdPlayer::ViewResult) { ModalScreenTransition::uncover(); });
    };
    ModalScreenTransition::cover(covered, true);
}

AbstractInterOpenAdController* AbstractInterOpenAdController::instance() {
    return appOpen->controller.get();
}

void AbstractInterOpenAdController::onCreated() {
    settleIn(*this, appOpen->controller, [this] { initialize(); });
    // Listens from its creation and not from initialize(), so that the first gain of focus is
    // noted even if it comes before the set-up.
    AppEvents::current().onFocus.add(this, &AbstractInterOpenAdController::focusChanged);
}

void AbstractInterOpenAdController::initialize() {
    auto findPlacements = [this] {
        if (!AdPlayer::IsReady()) return;
        // An id that was not authored stays at -1 and is passed over, which spares an error
        // report.
        if (_warmInteropAdId > 0) _interopenAdPlacementWarm = AdPlayer::GetPlacement(_warmInteropAdId);
        if (_coldInteropAdId > 0) _interopenAdPlacementCold = AdPlayer::GetPlacement(_coldInteropAdId);
    };
    findPlacements();
    AdPlayer::OnLoaded->add(this, findPlacements);
    // The default of -1 turns the test for a least time away off.
    _minHiddenTime = Helpers::settingInt("interop_min_hidden_time", -1);
    _holds.followFilms();
    // An open support chat counts as a hold until it is closed.
    SupportManager::Instance()->onSupportDeskChatToggle.add(
        this, &AbstractInterOpenAdController::handleSupportDeskChatToggle);
    // Until this is set, focusChanged() does no more than note the first gain of focus.
    _initialized = true;
}

bool AbstractInterOpenAdController::allowWarmInterOpenAds() const {
    // The welcome screen matters only for a return; the cold start below does not ask for it.
    return _userHasSeenWelcome && Helpers::settingBool("enable_warm_inter_open_ads", false) && _holds.allowAd();
}

bool AbstractInterOpenAdController::allowColdInterOpenAds() const {
    return Helpers::settingBool("enable_cold_inter_open_ads", false) && _holds.allowAd();
}

AdPlacement* AbstractInterOpenAdController::coldInteropAd() const {
    return allowColdInterOpenAds() ? _interopenAdPlacementCold.get() : nullptr;
}

void AbstractInterOpenAdController::focusChanged(bool focused) {
    // The first gain of focus is swallowed and marked as passed. A loss of focus goes on and
    // leaves the mark alone.
    if (focused && !std::exchange(_firstResumePassed, true)) return;
    DeepLinkManager* links = DeepLinkManager::Instance();
    // If the last deep link came in this same frame, the return belongs to it and no ad is shown.
    if (!_initialized || !links || links->lastDeepLinkFrame() == Clock::current().frameNumber()) return;
    if (InputField::keyboardShows()) {
        // A change of focus while the keyboard shows is not taken as leaving the game. The mark
        // stays until the next gain of focus without a keyboard, which is then ignored as well.
        _isUsingKeyboard = true;
        return;
    }
    if (!focused) {
        _lastLostFocus = ServerTime::Now();
        return;
    }
    if (std::exchange(_isUsingKeyboard, false)) return;
    // With a least time of 30, a player who left at 1000 and is back at 1020 has been away for 20
    // and sees no ad; at 1030 he passes. Leaving here keeps the block for one return in force.
    if (_minHiddenTime > 0 && ServerTime::Now() - _lastLostFocus < _minHiddenTime) return;
    if (allowWarmInterOpenAds() && _interopenAdPlacementWarm && _interopenAdPlacementWarm->isAvailable())
        showInteropAd();
    _holds.disableTillNextResume = false;
}

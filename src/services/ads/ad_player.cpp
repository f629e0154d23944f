/*
 * Builds the advertising at the start and answers for it through static calls on one instance per
 * world. Initialize() enters the loading state, which builds at once in the editor, waits for the
 * mediator on other supported platforms, or gives up. OnLoaded is raised both after a build and
 * where ads are not supported, so that the start-up step can end. Later, loaded ads, holds, a
 * change of player and a timer all lead to recheckPlacements(), which refreshes the offers
 * somebody is listening to.
 */
#include "services/ads/ad_player.hpp"

#include "base/life/callback.hpp"
#include "common/game/session.hpp"
#include "common/platform/player_switches.hpp"
#include "common/settings/config.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "data/ml/features/feature_link.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/services/money/ads.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/root/start_up.hpp"
#include "net/diagnostics/error_reporting.hpp"
#include "net/pipeline/server_time.hpp"
#include "services/accounts/publishing_engine.hpp"
#include "services/ads/ad_caps.hpp"
#include "services/ads/ad_driver.hpp"
#include "services/ads/mediation_wrapper.hpp"
#include "services/ads/places/ad_placement.hpp"

namespace {
const EnumNames<AdPlayer::ViewResult> viewResults("AdPlayer.ViewResult",
                                                  {{"Unwatched", AdPlayer::ViewResult::Unwatched},
                                                   {"Watched", AdPlayer::ViewResult::Watched},
                                                   {"Skipped", AdPlayer::ViewResult::Skipped},
                                                   {"Failed", AdPlayer::ViewResult::Failed}});

PerWorld<std::shared_ptr<AdPlayer>> theAdPlayer;
// Kept outside the player, so a hold taken before Initialize() counts as well.
PerWorld<int> pauseCount;

class AdAnswers : public AdLink {
    bool adAvailable(int32_t placement) override { return AdPlayer::IsAdPlacementAvaliable(placement); }
};
const StartUp::Link<AdLink, AdAnswers> adAnswers;

void startAds(Action onEnd) {
    Helpers::BigDataLog(Helpers::Log_type::QA, "bootstrap", "videoads_1");
    // Must come before Initialize(), since OnLoaded can be raised from within that call.
    AdPlayer::OnLoaded->add(std::move(onEnd));
    AdPlayer::Initialize();
}
const StartUp::Step adsStep(StartUp::Operation::VideoAds, StartUp::askOutside(startAds));
}  // namespace

// Pauses and the days' limits end by the clock alone.
class AdPlayer::StateLoaded : public State {
    void enter() override {
        constexpr int32_t everySoOften = 10;
        TickingTimer(this, everySoOften, recheckPlacements);
    }
};

class AdPlayer::StateNotSupported : public State {
    // Raised though nothing was built, because the start-up waits for it. _ready stays false.
    void enter() override { (*OnLoaded)(); }
};

class AdPlayer::StateLoading : public StateOf<AdPlayer> {
    void enter() override {
        // Read before the platform is looked at, so AdsReq() has its answer even where ads are not
        // supported.
        _m->_adsReq = AdCaps::requirementOfAll();
        HardwarePlatform hardware = Config::HardwarePlatform();
        if (hardware == HardwarePlatform::Editor) return build();
        if (hardware == HardwarePlatform::WebGL || Config::DistributionPlatform() == DistributionPlatform::AmazonApps ||
            !MediationWrapper::IsEnabledBySetting() || !MediationWrapper::Singleton())
            return void(toState<StateNotSupported>());
        // What the mediator passes is not looked at; the build follows whatever the answer says.
        MediationWrapper::Singleton()->initialize(whileHere([this](const Value&) { build(); }));
    }
    void build() {
        // This sets _ready before OnLoaded is raised, so listeners can fetch their placements
        // right in their handlers.
        _m->build();
        (*OnLoaded)();
        toState<StateLoaded>();
    }
};

// The instance is stored before its state changes, because loading may go on to raise OnLoaded,
// whose listeners reach the player through the stored pointer.
void AdPlayer::Initialize() {
    *theAdPlayer = std::make_shared<AdPlayer>();
    (*theAdPlayer)->toState<StateLoading>();
}

void AdPlayer::build() {
    // Both drivers must exist before the rows are read, as each placement is handed a reference to
    // one of them.
    for (AdType type : {AdType::Interstitial, AdType::Rewarded}) {
        _drivers[type] = std::make_shared<AdDriver>(type);
        _drivers[type]->onVideoLoaded.add(this, recheckPlacements);
    }
    // The requirement is read again before the offers are rechecked.
    PublishingEngine::OnOtherPlayer->add(this, [this] {
        _adsReq = AdCaps::requirementOfAll();
        recheckPlacements();
    });
    // Without the table there are drivers but no placements, and the player still counts as ready.
    if (TypeSelect::Exists("ad_placements"))
        for (TypeRow& row : TypeSelect::Select("ad_placements")) {
            // Whatever is not marked "Interstitial" is treated as rewarded.
            AdType type = AdCaps::isInterstitial(row) ? AdType::Interstitial : AdType::Rewarded;
            auto placement = std::make_shared<AdPlacement>(row.shared(), *_drivers[type]);
            placement->OnAdPlayStarted.add(this, &AdPlayer::started);
            placement->OnAdPlayComplete.add(this, &AdPlayer::completed);
            _placements[row.id()] = placement;
        }
    _ready = true;
}

bool AdPlayer::IsReady() {
    // No build takes place on WebGL, so _ready says nothing there and the setting alone decides.
    if (Config::HardwarePlatform() == HardwarePlatform::WebGL) return Helpers::settingBool("webgl_ads", false);
    return *theAdPlayer && (*theAdPlayer)->_ready;
}

// Placements

AdPlacement* AdPlayer::GetPlacement(int32_t typeId) {
    // contains() comes first because the index operator of a map would add an empty entry for an
    // unknown id.
    if (*theAdPlayer && (*theAdPlayer)->_placements.contains(typeId)) return (*theAdPlayer)->_placements[typeId].get();
    ErrorReporting::ErrorOccured("AdPlayer GetPlacement null placement", LogKind::Error, typeId);
    return nullptr;
}

bool AdPlayer::IsAdPlacementAvaliable(int32_t typeId) {
    // An unknown id is tested for here and gives a plain false, without the error report that
    // GetPlacement() would send.
    return *theAdPlayer && (*theAdPlayer)->_placements.contains(typeId) && GetPlacement(typeId)->isAvailable();
}

bool AdPlayer::reachedDailyLimit() {
    // Needs a current player.
    return AdCaps::reachedDailyLimit(*Game::Me());
}

TabulonMLPtr AdPlayer::AdsReq() {
    return *theAdPlayer ? (*theAdPlayer)->_adsReq : nullptr;
}

// Offers and badges that went grey for a hold, for another advertisement or while the next one loaded must come back.
void AdPlayer::recheckPlacements() {
    // Holds can change before there is a player, and then there is nothing to refresh. Below,
    // isAvailable() is called for its effect and its answer is dropped.
    if (!*theAdPlayer) return;
    for (auto& [id, placement] : (*theAdPlayer)->_placements)
        if (!placement->onUpdateAvailable.empty()) placement->isAvailable();
}

// Holds

void AdPlayer::PauseSet() {
    // Only the first hold changes what Paused() says. With two holds the count runs 1, 2, 1, 0,
    // and the offers are rechecked at the first 1 and at the 0.
    if (++*pauseCount == 1) recheckPlacements();
}
void AdPlayer::PauseRemove() {
    // Each call must match an earlier PauseSet(). One too many would leave -1, and the next hold
    // would then only reach 0 and hold nothing back.
    if (--*pauseCount == 0) recheckPlacements();
}
bool AdPlayer::Paused() {
    return *pauseCount > 0;
}

// Playing

bool AdPlayer::IsPlayingAd() {
    return *theAdPlayer && (*theAdPlayer)->_currentlyPlayingAd;
}

void AdPlayer::started(AdPlacement& placement) {
    // The placement that started first keeps its place; a second one is only logged. The event is
    // raised in either case, since AppOpenAdHolds claims on it and releases on the completing one,
    // and the two must stay paired.
    if (!_currentlyPlayingAd)
        _currentlyPlayingAd = &placement;
    else if (_currentlyPlayingAd.get() != &placement)
        Helpers::LogError("[Ads]: Trying to play placement " + placement.ToString() + " when placement " +
                          _currentlyPlayingAd->ToString() + " hasn't yet completed.");
    (*OnAdPlayStarted)();
}

void AdPlayer::completed(AdPlacement& placement) {
    if (_currentlyPlayingAd && _currentlyPlayingAd.get() != &placement)
        Helpers::LogError("[Ads]: Placement " + placement.ToString() + " has triggered as complete before " +
                          _currentlyPlayingAd->ToString() + " which was started first.");
    else if (!placement.awaitsResult())  // else this was a second tap, which it has refused
        _currentlyPlayingAd = nullptr;
    (*OnAdPlayComplete)();
}

void AdPlayer::countRewardedWatch() {
    (*theAdPlayer)->_lastRewardedPlay = ServerTime::Now();
}
int32_t AdPlayer::LastRewardedPlay() {
    // 0 also means that no rewarded watch has been counted yet.
    return *theAdPlayer ? (*theAdPlayer)->_lastRewardedPlay : 0;
}

// Consent

void AdPlayer::SetTargetedAdsConsent(bool consentGiven) {
    AdService::setOption("consent", consentGiven);
    // The exact opposite of consent, so the two options must be set together.
    AdService::setOption("doNotSell", !consentGiven);
}

void Helpers::SetMediationSDKPrivacyValues() {
    if (MediationWrapper::IsEnabledBySetting()) AdPlayer::SetTargetedAdsConsent(!AdvertisingDisabled());
}

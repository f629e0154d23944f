/*
 * Runs one kind of ad as a state machine over AdService. Entering the not-available state asks for
 * a load, a finished load leads to the available state, and play() enters the playing state, which
 * gives its caller one result. News from AdService passes through hear(), which drops what
 * concerns another kind or unit. detectState() chooses the state by whether an ad is ready, so it
 * serves both to leave a show and to start the next load.
 */
#include "services/ads/ad_driver.hpp"

#include "base/text/format.hpp"
#include "common/analytics/analytics_manager.hpp"
#include "common/audio/music_player.hpp"
#include "common/game/deferred.hpp"
#include "common/game/session.hpp"
#include "common/settings/config.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "engine/services/money/ads.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "net/commands/shop/ads.hpp"
#include "net/diagnostics/error_reporting.hpp"
#include "services/ads/mediation_wrapper.hpp"

namespace {
void logDriver(const std::string& line) {
    Helpers::Log(line, "AdDriver");
}

// As settings and the server name it; empty where the mediator has no units.
std::string phoneName() {
    HardwarePlatform hardware = Config::HardwarePlatform();
    return hardware == HardwarePlatform::iOS ? "IOS" : hardware == HardwarePlatform::Android ? "Android" : "";
}

bool onDesktop() {
    return Config::HardwarePlatform() == HardwarePlatform::Editor;
}
bool withoutMediator() {
    // Here there is nothing to load or to show, so isAvailable() says yes outside a show and a
    // play is faked.
    return onDesktop() && !AdService::isPractice();
}

void reportRevenue(const Value& ad) {
    MediationWrapper* mediator = MediationWrapper::Singleton();
    Map report{{"countryCode", mediator ? mediator->getSdkConfiguration()["country"].text() : ""},
               {"networkName", ad["network"].text()},
               {"adUnitIdentifier", ad["unit"].text()},
               {"placement", ad["placement"].text()},
               {"networkPlacement", ad["networkPlacement"].text()},
               {"revenue", Format::general(ad["revenue"].number())}};
    // The key is left out where the platform has no name, so the server is not sent an empty one.
    if (!phoneName().empty()) report.set("platform", phoneName());
    ServerBase::VideoAdsRevenuePaid(report);
}
}  // namespace

class AdDriver::StateAvailable : public State {};

class AdDriver::StateNotAvailable : public StateOf<AdDriver> {
    // This is how the next ad is fetched once a show has used up the last.
    void enter() override { _m->tryLoad(); }
};

class AdDriver::StatePlaying : public StateOf<AdDriver> {
public:
    using ViewResult = AdPlayer::ViewResult;

    StatePlaying(Viewed callback, Text placementId)
        : _callback(std::move(callback)), _placementId(std::move(placementId)) {}
    // Unwatched stands for "no answer yet"; showing() relies on it to tell a running show from a
    // finished one.
    bool hasResult() const { return _watchResult != ViewResult::Unwatched; }

private:
    void enter() override {
        bool faked = withoutMediator() || (Game::Me() && Game::Me()->personal()->getInt("dev_fake_ads") == 1);
        faked ? playFake() : playMediationSDK();
    }

    void playFake() {
        ModalMessage::Make(StringLocalized("Ad Driver - Ad Played: " + _m->_key.string()), [this](ModalMessage& fake) {
            fake.setLayer(CanvasManager::Layer::TopMost);
            // The event tells of other modals too, so the address of the fake is kept to recognise
            // its own closing. It is only compared, never followed.
            MonoModal::OnModalClose->add(this, [this, shown = &fake](MonoModal& gone) {
                if (&gone == shown) end(ViewResult::Watched);
            });
        });
    }

    void playMediationSDK() {
        if (!_m->hasAd()) {
            logDriver(_m->rewarded() ? "Ad Driver - Rewarded Video was not ready"
                                     : "AdDriver - Interstitial was not ready");
            return end(ViewResult::Failed);
        }
        // The listeners have this state as their owner, not the driver, and are added before
        // show() so that no news of the show is missed.
        _m->hear(AdService::onShown(), this, [](const Value&) { logDriver("displayed"); });
        _m->hear(AdService::onNotShown(), this, [this](const Value& failure) { displayFailed(failure); });
        // An interstitial has no reward, so closing it counts as Watched. A rewarded ad closed
        // without one is Skipped; if the reward came first, answer() has already given Watched and
        // ignores this.
        _m->hear(AdService::onHidden(), this,
                 [this](const Value&) { end(_m->rewarded() ? ViewResult::Skipped : ViewResult::Watched); });
        if (_m->rewarded())
            _m->hear(AdService::onReward(), this, [this](const Value& reward) {
                logDriver(reward["valid"].flag() ? "the reward is valid" : "the reward is not valid");
                // Calls answer() and not end(), because the ad is still on the screen. The state
                // is chosen anew when it is hidden.
                answer(ViewResult::Watched);
            });

        // Undone in answer(), which the reward, the closing and the failure all reach.
        MusicPlayer::setAdPause(true);
        AnalyticsManager::LogEvent(_m->rewarded() ? "ad_show_rewarded" : "ad_show_interstitial");
        AdService::show(_m->kind(), _m->_key, _placementId);
    }

    void displayFailed(const Value& failure) {
        logDriver("display failed");
        ErrorReporting::ErrorOccured(
            "MediationSDK Callback: Ad Error", LogKind::Error, static_cast<int32_t>(failure["code"].integer()), {},
            {{"error", failure["code"]}, {"adUnitId", _m->_key}, {"adInfo", Convert::text(failure["info"])}});
        end(ViewResult::Failed);
    }

    // The first result counts.
    void answer(ViewResult result) {
        if (hasResult()) return;
        _watchResult = result;
        MusicPlayer::setAdPause(false);
        // The callback is taken out of the field before it is called, so this state no longer
        // holds it while the caller acts on the result.
        std::exchange(_callback, {})(result);
    }

    // The driver is free before the caller hears of it, who may want the next one at once.
    void end(ViewResult result) {
        _m->detectState();
        answer(result);
    }

    Viewed _callback;
    Text _placementId;
    ViewResult _watchResult = ViewResult::Unwatched;
};

AdDriver::AdDriver(AdPlayer::AdType type) : _adType(type) {
    // On a phone the unit comes from a setting for kind and platform, such as
    // mediationSDK_reward_IOS. In practice on the desktop the kind itself is the unit. Elsewhere
    // the key stays empty, and hasAd() is then false.
    if (std::string phone = phoneName(); !phone.empty())
        _key = Helpers::settingString((rewarded() ? "mediationSDK_reward_" : "mediationSDK_interstitial_") + phone, "");
    else if (onDesktop() && AdService::isPractice())
        _key = kind();

    // These may come when the state that waited for them has been left.
    hear(AdService::onLoaded(), this, [this](const Value&) { loaded(); });
    hear(AdService::onNotLoaded(), this, [this](const Value& failure) { loadFailed(failure); });
    hear(AdService::onRevenue(), this, reportRevenue);
    hear(AdService::onHidden(), this, [this](const Value&) { tryLoad(); });
    // With no ad ready this enters the not-available state, which starts the first load.
    detectState();
}

void AdDriver::hear(Event<const Value&>& event, const Tracked* owner, std::function<void(const Value&)> handler) {
    // The stored handler uses the driver itself, whoever the owner is, so an owner must not
    // outlive the driver.
    event.add(owner, [this, handler = std::move(handler)](const Value& news) {
        if (news["kind"].text() == kind() && news["unit"].text() == _key.view()) handler(news);
    });
}

bool AdDriver::hasAd() const {
    return !_key.empty() && AdService::ready(_key);
}

bool AdDriver::showing() const {
    // After its reward a rewarded ad no longer counts as showing, though the playing state lasts
    // until the ad is closed.
    return state<StatePlaying>() && !state<StatePlaying>()->hasResult();
}

void AdDriver::detectState() {
    if (hasAd())
        toState<StateAvailable>();
    else
        toState<StateNotAvailable>();
}

bool AdDriver::isAvailable() {
    // More than a question: below this line the state is chosen anew, which can start a load.
    // During a show that must not happen, as it would take the driver out of the playing state
    // before the result is in.
    if (showing()) return false;
    detectState();
    return withoutMediator() || state<StateAvailable>();
}

// Loading

void AdDriver::tryLoad() {
    if (withoutMediator() || Config::HardwarePlatform() == HardwarePlatform::WebGL) return;
    if (_key.empty())
        return logDriver(rewarded() ? "Trying to load video with null Rewarded Key"
                                    : "Trying to load video with null interstital key");
    AnalyticsManager::LogEvent(rewarded() ? "ad_load_rewarded" : "ad_load_interstitial");
    AdService::load(kind(), _key);
}

void AdDriver::loaded() {
    // A success takes the delay back to its first value, so the next failure waits twice that, 10
    // with the default of 5.
    _retryDelay = Helpers::settingInt("ad_initial_retry_delay", 5);
    // An ad that arrives during a show must not end it. When the show is over, detectState() finds
    // the ad ready.
    if (showing()) return;
    toState<StateAvailable>();
    onVideoLoaded();
}

// However many loads have failed meanwhile, there is one wait at a time.
void AdDriver::loadFailed(const Value& failure) {
    // Codes in this list are only kept out of the log; the retry follows all the same.
    std::vector<int32_t> expected = Helpers::settingListInt("mediation_error_filter_list");
    if (std::count(expected.begin(), expected.end(), failure["code"].integer()) == 0)
        logDriver("load failed: " + Convert::text(failure["code"]).string());
    // A failure during a wait also leaves the delay as it is, so it doubles once for each wait and
    // not for each failure.
    if (std::exchange(_retrying, true)) return;
    // Starting from 5, the waits are 10, 20, 40, 80, 160, 320 and then 600, where the default cap
    // cuts 640.
    _retryDelay = std::min(2 * _retryDelay, Helpers::settingInt("ad_retry_load_cap", 600));
    Game::DelayedCallback(whileAlive(this,
                                     [this] {
                                         // Cleared before the load, so that a failure of this very
                                         // load can begin the next wait.
                                         _retrying = false;
                                         // Another load may have succeeded during the wait.
                                         if (!hasAd()) tryLoad();
                                     }),
                          _retryDelay);
}

void AdDriver::play(Viewed callback, const Text& placementId) {
    // A refusal answers through the same callback, at once and before play() returns, so callers
    // must be ready for that.
    if (!isAvailable()) return callback(AdPlayer::ViewResult::Failed);
    toState(std::make_shared<StatePlaying>(std::move(callback), placementId));
}

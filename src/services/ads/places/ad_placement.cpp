#include "services/ads/places/ad_placement.hpp"

#include "base/time/clock.hpp"
#include "common/analytics/analytics_manager.hpp"
#include "common/game/session.hpp"
#include "data/user/user.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/dialogs/refusal.hpp"
#include "net/commands/shop/ads.hpp"
#include "services/ads/ad_caps.hpp"
#include "services/ads/ad_driver.hpp"

namespace {
// Only where the player has asked for it.
void explainFailure(const AdDriver& driver) {
    if (driver.adType() == AdPlayer::AdType::Rewarded) ModalMessage::Make(StringLocalized("ad_not_working"));
}
}  // namespace

class AdPlacement::StateVideoReady : public State {};

class AdPlacement::StateIdle : public StateOf<AdPlacement> {
    void enter() override {
        if (_m->_driver.isAvailable()) return loaded();
        _m->_driver.onVideoLoaded.add(this, &StateIdle::loaded);
    }
    void loaded() {
        toState<StateVideoReady>();
        _m->onAdAvailable();
        if (!_m->onUpdateAvailable.empty()) _m->isAvailable();
    }
};

class AdPlacement::StatePlaying : public StateOf<AdPlacement> {
public:
    StatePlaying(Viewed callback, Reply afterReward, Map watchData)
        : _callback(std::move(callback)), _afterReward(std::move(afterReward)), _watchData(std::move(watchData)) {}

private:
    using ViewResult = AdPlayer::ViewResult;

    void enter() override {
        ++_m->_playsDuringSession;
        _m->_awaitsResult = true;
        _m->_driver.play(whileHere([this](ViewResult result) { shown(result); }), _m->_type->idText());
    }

    void shown(ViewResult result) {
        AnalyticsManager::LogEvent("attribution_video_token");
        bool watched = result == ViewResult::Watched;
        if (watched && _m->_driver.adType() == AdPlayer::AdType::Rewarded) {
            AdPlayer::countRewardedWatch();
            return report(whileHere([this](const ServerRequest& reply) { rewarded(reply); }));
        }
        handOut(result);
        if (result == ViewResult::Failed) explainFailure(_m->_driver);
        if (watched) report({});
        end();
    }

    void rewarded(const ServerRequest& reply) {
        handOut(reply.wasSuccessful() ? ViewResult::Watched : ViewResult::Failed);
        if (_afterReward) guard("the reward of an advertisement", [&] { _afterReward(reply); });
        reply.wasSuccessful() ? (*AdPlayer::onAfterAdWatch)() : apologizeForReward();
        end();
    }

    void report(Reply reply) { ServerBase::VideoAdsWatched(_m->_type->id(), std::move(reply), _watchData); }
    void handOut(ViewResult result) {
        _m->_awaitsResult = false;
        _m->tell(_callback, result);
    }
    void end() {
        toState<StateIdle>();
        AdPlayer::recheckPlacements();
    }

    Viewed _callback;
    Reply _afterReward;
    Map _watchData;
};

AdPlacement::AdPlacement(TypeRowPtr type, AdDriver& driver) : _type(std::move(type)), _driver(driver) {
    if (_type) usage();
    toState<StateIdle>();
}

std::string AdPlacement::ToString() const {
    return _type->idText().string() + " - " + _type->getString("name").string();
}

// Follows whoever is signed in.
TabulonRow& AdPlacement::usage() {
    if (_row && _player.get() == Game::Me()) return *_row;
    _player = Game::Me().get();
    _row = (*Game::Me())["ad_placements"]->getOrCreate(_type->id());
    _rowChanges = _row->onUpdate.add(this, [this](TabulonRow*) { isAvailable(); });
    _reqMl = _type->getZML("req_ml");
    _reqMl->onProgress.add(this, [this](TabulonML&) { isAvailable(); });
    _reqMl->activateEvents();
    return *_row;
}

int32_t AdPlacement::usedToday() {
    return AdCaps::usedToday(usage());
}

AdPlacement::Code AdPlacement::isAvailableWithCode() {
    Code code = check();
    if (std::exchange(_available, code == Available) != (code == Available)) onUpdateAvailable();
    return code;
}

AdPlacement::Code AdPlacement::check() {
    if (!AdPlayer::IsReady() || AdPlayer::Paused()) return NotReadyOrHeld;
    if (!_type) return NoRow;
    if (_type->getInt("active") == 0) return Inactive;
    if (!state<StateVideoReady>()) return NoVideo;
    if (int32_t most = _type->getInt("max_per_session"); most != -1 && _playsDuringSession >= most) return SessionCap;
    if (!AdPlayer::AdsReq()->canAfford()) return AdsRequirement;
    if (AdCaps::coolingDown(*_type, usage())) return Cooldown;
    if (!_reqMl->canAfford()) return Requirement;
    if (AdCaps::usedUp(*_type, usage())) return DailyCap;
    if (int32_t delay = _type->getInt("ad_delay"); delay != -1 && Clock::current().realTime() <= delay)
        return TooSoonAfterStart;
    if (AdPlayer::reachedDailyLimit()) return DailyLimitOfAll;
    if (AdPlayer::IsPlayingAd()) return NotReadyOrHeld;
    return _driver.isAvailable() ? Available : DriverNotReady;
}

void AdPlacement::play(Viewed callback, Reply afterReward, const Map& watchData) {
    bool available = isAvailable(), secondTap = AdPlayer::IsPlayingAd();
    OnAdPlayStarted(*this);
    if (available) return toState(std::make_shared<StatePlaying>(callback, afterReward, watchData.copy()));
    tell(callback, AdPlayer::ViewResult::Failed);
    if (!secondTap) explainFailure(_driver);
    AdPlayer::recheckPlacements();
}

void AdPlacement::tell(const Viewed& callback, AdPlayer::ViewResult result) {
    if (callback) guard("the end of an advertisement", [&] { callback(result); });
    OnAdPlayComplete(*this);
}

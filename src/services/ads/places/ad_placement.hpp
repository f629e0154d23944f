#pragma once

#include "data/live/row.hpp"
#include "services/ads/ad_player.hpp"

class ServerRequest;
class User;

// One place in the game that may offer an advertisement: a row of "ad_placements". It knows whether one may be shown
// there now. A rewarded one counts as watched only when the server has said so, and the reward is the server's.
class AdPlacement : public StateMachine {
public:
    AdPlacement(TypeRowPtr type, AdDriver& driver);

    const TypeRowPtr& type() const { return _type; }
    AdDriver& getDriver() const { return _driver; }
    std::string ToString() const;
    int32_t lastPlay() { return usage().getInt("last_used"); }
    int32_t usedToday();

    bool isAvailable() { return isAvailableWithCode() == Available; }
    enum Code {
        Available = 1,
        NotReadyOrHeld = -1,  // also while another one plays
        NoRow = -2,
        Inactive = -3,
        NoVideo = -4,
        SessionCap = -5,
        AdsRequirement = -6,
        Cooldown = -7,
        Requirement = -8,
        DailyCap = -9,
        TooSoonAfterStart = -10,
        DailyLimitOfAll = -11,
        DriverNotReady = -12,
    };
    Code isAvailableWithCode();
    Event<> onUpdateAvailable;  // the answer has changed
    Event<> onAdAvailable;      // it has something to show again

    // `callback` hears how it went, once. After a rewarded one that was watched, `afterReward` follows it with the
    // server's reply; `watchData`, all texts, goes with each report of a watch.
    using Viewed = std::function<void(AdPlayer::ViewResult)>;
    using Reply = std::function<void(const ServerRequest&)>;
    void play(Viewed callback, Reply afterReward = {}, const Map& watchData = {});
    using AdPlacementPlayDelegate = Event<AdPlacement&>;
    AdPlacementPlayDelegate OnAdPlayStarted, OnAdPlayComplete;  // also around a play that is refused
    bool awaitsResult() const { return _awaitsResult; }

private:
    class StateIdle;
    class StateVideoReady;
    class StatePlaying;

    TabulonRow& usage();
    Code check();
    void tell(const Viewed& callback, AdPlayer::ViewResult result);

    TypeRowPtr _type;
    AdDriver& _driver;
    Ref<User> _player;  // whose these two are
    TabulonRowPtr _row;
    TabulonMLPtr _reqMl;
    ScopedConnection _rowChanges;
    int32_t _playsDuringSession = 0;
    bool _available = false, _awaitsResult = false;
};

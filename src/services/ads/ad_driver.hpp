#pragma once

#include "services/ads/ad_player.hpp"

// Stands between the placements and the mediator, for one kind of advertisement. It keeps one loaded, trying again
// after ever longer waits, turns all that the mediator says of a show into one result, and reports what the show has
// earned to the server.
class AdDriver : public StateMachine {
public:
    explicit AdDriver(AdPlayer::AdType type);

    AdPlayer::AdType adType() const { return _adType; }
    const Text& driverAdKey() const { return _key; }  // the mediator's unit; empty where there is none

    bool isAvailable();  // never while a show has not had its result
    Event<> onVideoLoaded;
    void tryLoad();
    void detectState();

    using Viewed = std::function<void(AdPlayer::ViewResult)>;
    void play(Viewed callback, const Text& placementId);

private:
    class StateNotAvailable;
    class StateAvailable;
    class StatePlaying;

    bool rewarded() const { return _adType == AdPlayer::AdType::Rewarded; }
    const char* kind() const { return rewarded() ? "rewarded" : "interstitial"; }
    bool hasAd() const;
    bool showing() const;
    // What the mediator says of this driver's unit.
    void hear(Event<const Value&>& event, const Tracked* owner, std::function<void(const Value&)> handler);
    void loaded();
    void loadFailed(const Value& failure);

    AdPlayer::AdType _adType;
    Text _key;
    int32_t _retryDelay = 5;
    bool _retrying = false;
};

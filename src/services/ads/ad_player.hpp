#pragma once

#include <map>

#include "base/life/world.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "framework/states/state_machine.hpp"

class AdDriver;
class AdPlacement;

// Owns all advertising: a driver for each kind of advertisement, and a placement for each place in the game that may
// offer one. A feature asks whether it `IsReady`, takes its placement, and has that play when it is available.
// Whatever must not be interrupted holds them all back.
class AdPlayer : public StateMachine {
public:
    enum class AdType { Rewarded, Interstitial };
    enum class ViewResult { Unwatched, Watched, Skipped, Failed };

    static void Initialize();                        // once, by the start-up
    static inline const PerWorld<Event<>> OnLoaded;  // also where there are no advertisements
    static bool IsReady();

    static AdPlacement* GetPlacement(int32_t typeId);  // none, and a report, when there is none
    static bool IsAdPlacementAvaliable(int32_t typeId);
    static bool reachedDailyLimit();  // of all placements together
    static TabulonMLPtr AdsReq();     // what a player must meet to be offered any

    static void PauseSet();
    static void PauseRemove();  // once for each hold
    static bool Paused();

    static bool IsPlayingAd();
    static inline const PerWorld<Event<>> OnAdPlayStarted, OnAdPlayComplete;  // also around a play that is refused
    static inline const PerWorld<Event<>> onAfterAdWatch;                     // the server has rewarded one
    static int32_t LastRewardedPlay();                                        // by the server's clock

    static void SetTargetedAdsConsent(bool consentGiven);

private:
    friend class AdPlacement;
    class StateLoading;
    class StateLoaded;
    class StateNotSupported;

    void build();
    void started(AdPlacement& placement);
    void completed(AdPlacement& placement);
    static void countRewardedWatch();
    static void recheckPlacements();

    std::map<AdType, std::shared_ptr<AdDriver>> _drivers;
    std::map<int32_t, std::shared_ptr<AdPlacement>> _placements;
    Ref<AdPlacement> _currentlyPlayingAd;
    TabulonMLPtr _adsReq;
    int32_t _lastRewardedPlay = 0;
    bool _ready = false;
};

namespace Helpers {
void SetMediationSDKPrivacyValues();  // tells the mediator what the player has chosen
}

#pragma once

#include "engine/scene/component.hpp"
#include "framework/core/threader.hpp"

class AdPlacement;

// What keeps a film from greeting the player's return: a hold of whoever has sent him out of the game for a moment, to
// his photos say, and a film that is still playing.
class AppOpenAdHolds : public Tracked {
public:
    void followFilms();
    void claim() { _disableInteropAdsThreader.claim(); }
    void release() { _disableInteropAdsThreader.release(); }
    bool held() const { return !_disableInteropAdsThreader.isThreadClear(); }
    bool allowAd() const;

    bool disableTillNextResume = false;

private:
    Threader _disableInteropAdsThreader;
};

// Shows a film behind the curtain when the player comes back to the game, where the settings want that. What he has
// bought in the web store meanwhile comes in its place. There is one, which the start makes and which outlives screens.
class AdPlayerOnAppOpen : public Component {
    REGISTERED_CLASS
public:
    static AdPlayerOnAppOpen* instance();  // or none

    static void claimDisableInterAdThread();
    static void releaseDisableInterAdThread();
    static bool held();
    static void disableTillNextResume();
    static bool suspend();
    static void setSuspend(bool suspend);
    static bool allowWarmInterOpenAds();

private:
    void onCreated() override;
    void initialize();
    void focusChanged(bool focused);
    void resume();
    void playAd();

    Ref<AdPlacement> _interopenAdPlacementWarm;
};

// Base for a controller that knows more: a film for the cold start and one for a return, and a least time away. The
// derived class does the showing. This game has none.
class AbstractInterOpenAdController : public Component {
    REGISTERED_CLASS
public:
    static AbstractInterOpenAdController* instance();  // or none

    void claimDisableInterAdThread() { _holds.claim(); }
    void releaseDisableInterAdThread() { _holds.release(); }
    void disableTillNextResume() { _holds.disableTillNextResume = true; }
    void handleSupportDeskChatToggle(bool open) { open ? _holds.claim() : _holds.release(); }
    void handleWelcomeScreenSeen() { _userHasSeenWelcome = true; }

    bool allowWarmInterOpenAds() const;
    bool allowColdInterOpenAds() const;
    // To a SharedLoadingScreen, which plays it and waits for it.
    template <class LoadingScreen>
    void addColdInteropToScreen(LoadingScreen& screen) const {
        AdPlacement* film = coldInteropAd();
        if (!film) return;
        screen.setLoadingAd(film);
        screen.initialize(nullptr);
    }

protected:
    virtual void showInteropAd() = 0;
    void onCreated() override;

    int32_t _warmInteropAdId = -1, _coldInteropAdId = -1;  // authored
    Ref<AdPlacement> _interopenAdPlacementWarm, _interopenAdPlacementCold;

private:
    void initialize();
    void focusChanged(bool focused);
    AdPlacement* coldInteropAd() const;  // none when it must not play

    AppOpenAdHolds _holds;
    bool _initialized = false, _firstResumePassed = false, _userHasSeenWelcome = false, _isUsingKeyboard = false;
    int32_t _lastLostFocus = 0, _minHiddenTime = -1;
};

#pragma once

#include "common/localization/text_localized.hpp"
#include "data/live/row.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/dialogs/mono_modal.hpp"

class Button;
class FireworkAnimation;
class Quips;
class SharedInventoryList;
class SharedInventoryToast1;
class SharedWheelV2;
class WheelPointer;

// Where Otto keeps his wheel. The free one turns once a day and once more for a film, the golden one for golden spins,
// also by itself until none is left. The dialog asks the server which prize comes next, shows the wheel that fits, and
// celebrates jackpots.
class ModalDailySpinV2 : public MonoModal {
    REGISTERED_CLASS
public:
    static ModalDailySpinV2* Make();
    static ModalDailySpinV2* MakeProgression();  // from the story lobby

    static bool IsOpen();
    static bool freeSpinUsed();          // one is there to be used
    static bool filmSpinWaiting();       // one was earned with a film, and not turned yet
    static bool turnsFree();             // by either
    static TabulonRowPtr waitingGift();  // which is handed over as the dialog opens, or none

    void make() override;
    void close() override;
    void processInput() override;

    void loadWheel(int32_t wheel);  // a SharedWheelV2::Type
    void loadWheelAfterAd();
    bool successfulAdView() const { return _successfulAdView; }  // the wheel now shown was earned with a film
    double pace() const { return _autoSpinning ? 0.6 : 1; }      // of a spin's seconds
    void adAvailable(bool available) { _canWatchAd = available; }

    void tapAutoSpin();
    void tapStopAuto();
    void tapClose();
    void tapDropRates();
    void setWallet();

    void prizeShown();                 // by the wheel
    Ref<SharedInventoryToast1> toast;  // made with the first prize, by the wheel

    class StateLoading;
    class StateFree;
    class StatePremium;

private:
    class StateShown;

    static ModalDailySpinV2* open(const char* path);
    void onDestroyed() override;
    void takeGift();
    void beginWithWheel();
    void refuse();
    void updateSpins();
    void updateButtons();
    void updateTimer();
    void updateWallet(bool rests);
    void countWallet();  // to what the player has
    void setUpWheel(bool arrived);
    void spinByItself();
    void beforeSpin();
    void afterSpin(bool paid);
    void cheer(const Text& clip);
    void goOn();
    void flyIn(Action callback);
    void flyOut(Action callback);

    // Authored.
    Ref<Object> _wheelContainer, _bottomImage, _character, _bannerArea, _autoSpin, _stopAutoSpin;
    Ref<Button> _closeButton, _infoButton;
    std::vector<Ref<Object>> _freeImages, _premiumImages;
    Ref<Object> _confettiHolder, _jackpotAnimatingText, _nextFree;
    Ref<SharedInventoryList> _sharedLobbyTopBar;
    std::vector<Ref<FireworkAnimation>> _fireworks;
    Ref<WheelPointer> _pointer;
    Ref<Quips> _otto;
    TextLocalized _timeText;
    float _bottomWay = -900, _characterWay = 900;  // to where they wait, out of sight

    Ref<SharedWheelV2> _sharedWheel;
    Ref<TabulonRow> _spinCurrency;
    TickingTimer _untilFree;
    Vec2 _bottomHome, _characterHome;
    int32_t _wheelType = 0, _secondsAtRest = 0;
    bool _canWatchAd = false, _successfulAdView = false;
    bool _autoSpinning = false, _busy = false, _away = true, _leaving = false;
};

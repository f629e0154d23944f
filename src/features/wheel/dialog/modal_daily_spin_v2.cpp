#include "features/wheel/dialog/modal_daily_spin_v2.hpp"

#include <optional>

#include "base/value/convert.hpp"
#include "common/format/durations.hpp"
#include "common/game/deferred.hpp"
#include "common/rules/payouts.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/user/user.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/puppet/puppet.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/inventory/shared_currency_display1.hpp"
#include "features/collections/inventory/shared_inventory_list.hpp"
#include "features/collections/inventory/shared_inventory_toast1.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/progression/mascot/quips.hpp"
#include "features/wheel/dialog/modal_drop_rates.hpp"
#include "features/wheel/dialog/modal_spin_ad.hpp"
#include "features/wheel/disc/chicklet_wheel_slice.hpp"
#include "features/wheel/disc/shared_wheel_v2.hpp"
#include "features/wheel/trim/wheel_pointer.hpp"
#include "framework/core/threader.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "framework/dialogs/find_dialog.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/screens/lobby_pause.hpp"
#include "fx/confetti/shared_confetti.hpp"
#include "fx/decor/sky.hpp"
#include "net/commands/round/games.hpp"
#include "net/pipeline/keep_reply.hpp"
#include "net/pipeline/server_time.hpp"
#include "services/ads/places/ad_placement.hpp"
#include "sync/local/local_inventory_manager.hpp"
#include "sync/rewards/login_reward_groups.hpp"

using SpinDialog = ModalDailySpinV2;

const ClassInfo SpinDialog::info(
    "ModalDailySpinV2", &MonoModal::info, makes<SpinDialog>(),
    {field("_wheelContainer", &SpinDialog::_wheelContainer),
     field("_bottomImage", &SpinDialog::_bottomImage),
     field("_character", &SpinDialog::_character),
     field("_bannerArea", &SpinDialog::_bannerArea),
     field("_autoSpin", &SpinDialog::_autoSpin),
     field("_stopAutoSpin", &SpinDialog::_stopAutoSpin),
     field("_closeButton", &SpinDialog::_closeButton),
     field("_infoButton", &SpinDialog::_infoButton),
     field("_freeImages", &SpinDialog::_freeImages),
     field("_premiumImages", &SpinDialog::_premiumImages),
     field("_confettiHolder", &SpinDialog::_confettiHolder),
     field("_jackpotAnimatingText", &SpinDialog::_jackpotAnimatingText),
     field("_nextFree", &SpinDialog::_nextFree),
     field("_sharedLobbyTopBar", &SpinDialog::_sharedLobbyTopBar),
     field("_fireworks", &SpinDialog::_fireworks),
     field("_pointer", &SpinDialog::_pointer),
     field("_otto", &SpinDialog::_otto),
     field("_timeText", &SpinDialog::_timeText),
     field("_bottomWay", &SpinDialog::_bottomWay),
     field("_characterWay", &SpinDialog::_characterWay)},
    {method("tapAutoSpin", &SpinDialog::tapAutoSpin), method("tapStopAuto", &SpinDialog::tapStopAuto),
     method("tapClose", &SpinDialog::tapClose), method("tapDropRates", &SpinDialog::tapDropRates),
     method("setWallet", &SpinDialog::setWallet), method("adAvailable", &SpinDialog::adAvailable),
     method("loadWheel", &SpinDialog::loadWheel)});

namespace {
constexpr int32_t filmPlacement = 8;
const char *const beforeASpin = "quip_daily_spin", *const forAPrize = "quip_spin_won",
                  *const untilTomorrow = "quip_spin_tomorrow";

const DialogSample wheelSample("daily spin", [] { ModalDailySpinV2::Make(); });

bool filmOffersASpin() {
    return AdPlayer::IsReady() && AdPlayer::IsAdPlacementAvaliable(filmPlacement);
}
}  // namespace

// The reply and the way out of the wheel before come in either order.
class SpinDialog::StateLoading : public StateOf<SpinDialog> {
public:
    bool hasAsked() const { return _asked; }  // before that a gift is on its way
    void load(int32_t wheel) {
        _asked = true;
        auto both = std::make_shared<Threader>(2, whileHere([this] { show(); }));
        Server::DailySpinBegin(whileHere([this, both](const ServerRequest& reply) {
                                   if (!reply.wasSuccessful()) return refused();
                                   _reply = keepReply(reply);
                                   both->release();
                               }),
                               wheel);
        _another = std::exchange(_m->_wheelType, wheel) != wheel;
        Action gone = [both] { both->release(); };
        if (_another) return _m->flyOut(std::move(gone));
        _m->_sharedWheel->awaitPrize();
        gone();
    }

private:
    void show();
    // The last prize may have been on its way when he came back: then its reply has come by now, and that spin is gone.
    void refused() {
        bool isGone = _m->_wheelType == SharedWheelV2::Free && !turnsFree();
        _m->_successfulAdView = false;  // the next free spin is the day's
        isGone ? load(SharedWheelV2::Premium) : _m->refuse();
    }

    std::shared_ptr<const ServerRequest> _reply;
    bool _asked = false, _another = false;
};

// A wheel stands there. It can be turned, and its jackpot is celebrated here.
class SpinDialog::StateShown : public StateOf<SpinDialog> {
public:
    void celebrate() {
        _pause.emplace();
        std::vector<Colour> colours;
        for (uint32_t colour : {0x3D94F0, 0xF0556E, 0xFFC247, 0xA066E6}) colours.push_back(Colour::hex(colour));
        SharedConfettiv2::Make(_m->_confettiHolder.get(), {"particles/paper", "particles/curl", "particles/star"},
                               std::move(colours), 0.5f, 4, 12, 12, 1, -1);
        _m->_sharedWheel->animateJackPot();
        _m->cheer("cheer");
        Object* shout = _m->_jackpotAnimatingText.get();
        Tweens::current().kill(shout);
        shout->setRotation(-10);
        tween::turnTo(shout, 10, 0.4).ease(Ease::InOutBack).loops(-1, Loop::Yoyo);
        launchFireworks();
        _show = Sequence(this);
        _show.wait(1.5)
            .append(tween::fadeTo(shout, 1, 0.5))
            .join(tween::scaleTo(shout, 1, 0.5).ease(Ease::OutBack))
            .wait(2)
            .append(tween::fadeTo(shout, 0, 0.5))
            .join(tween::scaleTo(shout, 0, 0.5))
            .wait(0.4)
            .call([this] {
                _m->_sharedWheel->prize()->showPayoutJackPot(whileHere([this] { _m->goOn(); }));
                _m->_sharedWheel->animateJackPot();
                _pause.reset();
            });
    }

private:
    // Each burns up, so the authored ones are only patterns.
    void launchFireworks() {
        double delay = 0;
        for (const Ref<FireworkAnimation>& pattern : _m->_fireworks) {
            Object& rocket = pattern->object().copy(pattern->object().parent());
            rocket.setActive(true);
            rocket.get<FireworkAnimation>()->fireFirework(delay += 0.5);
        }
    }
    void enter() override {
        bool golden = _m->_wheelType == SharedWheelV2::Premium;
        for (const Ref<Object>& each : _m->_freeImages) each->setActive(!golden);
        for (const Ref<Object>& each : _m->_premiumImages) each->setActive(golden);
        _m->updateSpins();
        _m->updateButtons();
        _m->updateTimer();
    }
    void exit() override {
        _pause.reset();
        _show.kill();
    }

    std::optional<LobbyPause> _pause;
    Sequence _show;
};
class SpinDialog::StateFree : public StateShown {};
class SpinDialog::StatePremium : public StateShown {};

void SpinDialog::StateLoading::show() {
    if (_m->_leaving) return;
    if (!_m->_sharedWheel->init(*_reply)) return _m->refuse();
    SpinDialog* dialog = _m;
    bool arrives = _another;
    dialog->_wheelType == SharedWheelV2::Free ? (void)toState<StateFree>() : (void)toState<StatePremium>();
    Action ready = whileAlive(dialog, [dialog, arrives] { dialog->setUpWheel(arrives); });
    arrives ? dialog->flyIn(std::move(ready)) : ready();
}

// Opening

SpinDialog* SpinDialog::Make() {
    return open("modal/modalDailySpinV2");
}
SpinDialog* SpinDialog::MakeProgression() {
    return open("modal/modalDailySpinV2Progression");
}
// One that is open below makes way: it would go on showing the spin that this one uses up.
SpinDialog* SpinDialog::open(const char* path) {
    CloseModalsOfType<SpinDialog>();
    auto* dialog = Helpers::Create<SpinDialog>(path);
    if (dialog) dialog->make();
    return dialog;
}

bool SpinDialog::IsOpen() {
    return findDialog<SpinDialog>();
}
bool SpinDialog::freeSpinUsed() {
    return User::dailySpinReset();
}
bool SpinDialog::filmSpinWaiting() {
    TabulonRowPtr films = Game::Me()->getRowSet("ad_placements")->get(filmPlacement);
    return films && films->getInt("amount") > 0;
}
bool SpinDialog::turnsFree() {
    return freeSpinUsed() || filmSpinWaiting();
}
TabulonRowPtr SpinDialog::waitingGift() {
    return LoginRewardGroups::WaitingAt("Spin");
}

void SpinDialog::make() {
    MonoModal::make();
    if (_sharedLobbyTopBar) _sharedLobbyTopBar->initialize();
    countWallet();
    _bottomHome = _bottomImage->anchoredPosition();
    _characterHome = _character->anchoredPosition();
    _bottomImage->setAnchoredPosition(_bottomHome + Vec2{0, _bottomWay});
    _character->setAnchoredPosition(_characterHome + Vec2{0, _characterWay});
    _bannerArea->setScale(0);
    for (const Ref<Object>& hidden : {_character, _autoSpin, _stopAutoSpin, _nextFree}) hidden->setActive(false);

    _sharedWheel = SharedWheelV2::Make(*this);
    if (!_sharedWheel) return close();
    _sharedWheel->object().setParent(_wheelContainer.get());
    _sharedWheel->onBeforeSpin.add(this, [this] { beforeSpin(); });
    _sharedWheel->onAfterSpin.add(this, [this](bool paid) { afterSpin(paid); });
    _sharedWheel->onAdWatched = whileAlive(this, [this] { loadWheelAfterAd(); });
    _pointer->follow(_sharedWheel->disc());

    _spinCurrency =
        Game::Me()->getRowSet("currencies")->getOrCreate(int32_t{Constants::Currencies::GoldenSpinId}).get();
    _spinCurrency->onUpdate.add(this, [this](TabulonRow*) { updateSpins(); });
    _untilFree = TickingTimer(this, 1, [this] {
        updateTimer();
        bool rests = !_busy && !_autoSpinning;
        updateWallet(rests);
        bool isTurnedElsewhere = state<StateFree>() && !turnsFree() && isOnTop();
        if (rests && isTurnedElsewhere) return loadWheel(SharedWheelV2::Premium);
        if (!rests || !state<StatePremium>()) return;
        if (freeSpinUsed()) return loadWheel(SharedWheelV2::Free);
        if (filmSpinWaiting()) loadWheelAfterAd();  // its report took longer than he has waited for it
    });
    takeGift();
}

// It may be a spin.
void SpinDialog::takeGift() {
    TabulonRowPtr gift = waitingGift();
    if (!gift) return beginWithWheel();
    Action begin = whileAlive(this, [this] { beginWithWheel(); });
    auto taken = [begin](const ServerRequest& reply) {
        LoginRewardGroups::OnLoginRewardGroupClaimed(reply);
        if (!reply.wasSuccessful()) return begin();
        afterClosing(ModalItemsReceived::Make(Helpers::ServerRequestPayout(reply), {.req = &reply, .autoClaim = true}),
                     begin);
    };
    int32_t row = Convert::needInteger32(gift->rowKey());
    if (LoginRewardGroups::LoginRewardGroupClaim(row, taken, {}) != LoginRewardGroups::Sent) return begin();
    toState<StateLoading>();
}

void SpinDialog::beginWithWheel() {
    _canWatchAd = filmOffersASpin();
    if (freeSpinUsed())
        loadWheel(SharedWheelV2::Free);
    else if (filmSpinWaiting())
        loadWheelAfterAd();
    else if (Helpers::settingBool(Constants::Settings::DailySpinAlwaysOpen, false))
        loadWheel(SharedWheelV2::Premium);
    else
        close();
}

// Which wheel

void SpinDialog::loadWheel(int32_t wheel) {
    auto* waiting = state<StateLoading>();
    if (_leaving || (waiting && waiting->hasAsked())) return;
    if (StateLoading* loading = toState<StateLoading>()) loading->load(wheel);
    updateButtons();
}

void SpinDialog::refuse() {
    apologize();
    close();
}

void SpinDialog::loadWheelAfterAd() {
    _canWatchAd = false;
    _successfulAdView = true;
    loadWheel(SharedWheelV2::Free);
}

void SpinDialog::setUpWheel(bool arrived) {
    constexpr double breath = 0.5;
    if (state<StatePremium>() && _spinCurrency->getInt("amount") <= 0 && !filmOffersASpin())
        _otto->speakAbout(untilTomorrow);
    else if (arrived)
        _otto->speakAbout(beforeASpin);
    Game::DelayedCallback(whileAlive(this,
                                     [this] {
                                         if (_leaving || !state<StateShown>()) return;
                                         _sharedWheel->setSpinnable(true);
                                         spinByItself();
                                     }),
                          breath);
}

// Between two spins the lobby turns what was won into its final form.
void SpinDialog::spinByItself() {
    if (!_autoSpinning) return;
    ContextObservers::whenIdle(whileAlive(this, [this] {
        if (!_autoSpinning) return;
        countWallet();
        _sharedWheel->tapSpin();
    }));
}

void SpinDialog::beforeSpin() {
    _busy = true;
    tween::punchRotation(_otto->object(), 9, 3.5, 2);  // his perch shakes
    updateButtons();
}

void SpinDialog::cheer(const Text& clip) {
    if (auto* puppet = _otto->object().get<Puppet>()) puppet->playOnce(clip);
}

void SpinDialog::prizeShown() {
    _autoSpinning ? cheer("excite") : _otto->speakAbout(forAPrize);
}

void SpinDialog::afterSpin(bool paid) {
    if (!paid) {  // the prize waits on the same wheel
        tapStopAuto();
        _busy = false;
        updateButtons();
        return loadWheel(_wheelType);
    }
    if (auto* shown = state<StateShown>(); shown && _sharedWheel->prize()->Jackpot()) return shown->celebrate();
    goOn();
}

void SpinDialog::goOn() {
    _busy = false;
    updateButtons();
    bool wasFree = _wheelType == SharedWheelV2::Free, wasFilm = std::exchange(_successfulAdView, false);
    Action golden = whileAlive(this, [this] { loadWheel(SharedWheelV2::Premium); });
    if (freeSpinUsed()) return loadWheel(SharedWheelV2::Free);  // midnight has passed
    if (wasFree && !wasFilm && filmSpinWaiting()) return loadWheelAfterAd();
    if (wasFree && !wasFilm && _canWatchAd && filmOffersASpin())
        return ModalSpinAd::Make(golden, whileAlive(this, [this] { loadWheelAfterAd(); }));
    if (wasFree || Helpers::settingBool(Constants::Settings::DailySpinAlwaysOpen, false)) return golden();
    tapClose();
}

// What the player sees around it

void SpinDialog::updateSpins() {
    bool some = state<StatePremium>() && _spinCurrency->getInt("amount") > 0;
    if (_spinCurrency->getInt("amount") <= 0) _autoSpinning = false;
    _autoSpin->setActive(some && !_autoSpinning);
    _stopAutoSpin->setActive(some && _autoSpinning);
}

void SpinDialog::updateButtons() {
    bool rests = !_busy && !_autoSpinning;
    _closeButton->setInteractable(rests);
    _infoButton->setInteractable(rests && state<StateShown>());
    if (_sharedLobbyTopBar)  // else the prize lands on what he reads there
        _sharedLobbyTopBar->object().get<CanvasGroup>()->setInteractable(rests);
}

void SpinDialog::updateTimer() {
    int32_t left = Game::Me()->personal()->getInt("daily_spin_reset") - ServerTime::Now();
    _nextFree->setActive(state<StatePremium>() && left >= 0);
    _timeText.apply({Helpers::TimeToHuman(std::max(left, 1), 2)});
}

// It waits for what the wheel pays, not for what comes from elsewhere.
void SpinDialog::updateWallet(bool rests) {
    constexpr int secondsOfFlight = 3;
    _secondsAtRest = rests ? _secondsAtRest + 1 : 0;
    if (_secondsAtRest >= secondsOfFlight) countWallet();
}

void SpinDialog::countWallet() {
    if (!_sharedLobbyTopBar) return;
    for (auto* counter : _sharedLobbyTopBar->object().getAllBelow<SharedCurrencyDisplay1>())
        counter->resetInventoryDisplay();
}

void SpinDialog::tapAutoSpin() {
    _autoSpinning = true;
    updateSpins();
    updateButtons();
    _sharedWheel->tapSpin();
}
void SpinDialog::tapStopAuto() {
    _autoSpinning = false;
    updateSpins();
    updateButtons();
}

void SpinDialog::tapDropRates() {
    _infoButton->setInteractable(false);
    afterClosing(ModalDropRates::Make(_sharedWheel->PrizeIds()), whileAlive(this, [this] { updateButtons(); }));
}

void SpinDialog::setWallet() {
    if (!_sharedLobbyTopBar) return;
    Object& wallet = _sharedLobbyTopBar->object();
    wallet.setParent(&object(), Placement::KeepWorld);
    wallet.setOffsetMin({});
    wallet.setOffsetMax({});
    wallet.setScale(1);
    _sharedLobbyTopBar->initialize();
}

// Coming and going

void SpinDialog::flyIn(Action callback) {
    _away = false;
    _character->setActive(true);
    _sharedWheel->animateIn();
    tween::moveTo(_character, _characterHome, 0.5).ease(Ease::OutCirc);
    tween::turnTo(_otto->object(), 0, 1.8).from(24.f).ease(Ease::OutElastic, 1, 0.45);
    tween::scaleTo(_bannerArea, 1, 0.5);
    tween::moveTo(_bottomImage, _bottomHome, 0.5).ease(Ease::OutCirc).delay(0.35).onComplete(std::move(callback));
}

void SpinDialog::flyOut(Action callback) {
    if (std::exchange(_away, true)) return callback();
    auto both = std::make_shared<Threader>(2, std::move(callback));
    _otto->fallSilent();
    _sharedWheel->animateOut([both] { both->release(); });
    Sequence(this)
        .append(tween::moveTo(_bottomImage, _bottomHome + Vec2{0, _bottomWay}, 0.4).ease(Ease::InCirc))
        .join(tween::moveTo(_character, _characterHome + Vec2{0, _characterWay}, 0.4).ease(Ease::InCirc))
        .join(tween::scaleTo(_bannerArea, 0, 0.4))
        .call([this] { _character->setActive(false); })
        .wait(0.3)
        .call([both] { both->release(); });
}

void SpinDialog::processInput() {
    if (!_sharedWheel->isSpinning()) tapClose();
}

void SpinDialog::tapClose() {
    if (std::exchange(_leaving, true)) return;
    _autoSpinning = false;
    rootCanvasGroup().setInteractable(false);
    onLeaving();
    _sharedWheel->done();
    tween::fadeTo(rootCanvasGroup(), 0, 0.25).delay(0.45);
    flyOut(whileAlive(this, [this] { close(); }));
}

void SpinDialog::close() {
    CloseModalsOfType<ModalDropRates>();
    MonoModal::close();
}

// However it ends, the lobby's counters show what the player has.
void SpinDialog::onDestroyed() {
    if (toast) toast->object().destroy();
    if (auto* shown = LocalInventoryManager::Instance()) shown->resetAllLocalRows();
    MonoModal::onDestroyed();
}

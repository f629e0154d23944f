#include "room/powerup/power_up_display.hpp"

#include "bingo/caller/bingo_ball_caller.hpp"
#include "bingo/flow/bingo_ender.hpp"
#include "bingo/flow/going_on.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/player/bingo_player.hpp"
#include "bingo/player/power_up_manager.hpp"
#include "common/audio/sound_player.hpp"
#include "common/localization/string_localized.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/constants_bingo.hpp"
#include "common/settings/settings.hpp"
#include "data/live/row_set.hpp"
#include "data/user/user.hpp"
#include "engine/scene/object.hpp"
#include "framework/screens/context.hpp"
#include "framework/widgets/shared_quick_popup.hpp"

const ClassInfo PowerUpDisplay::info(
    "PowerUpDisplay", &Component::info, makes<PowerUpDisplay>(),
    {field("_autoOnClip", &PowerUpDisplay::_autoOnClip), field("_autoOffClip", &PowerUpDisplay::_autoOffClip),
     field("_fillClip", &PowerUpDisplay::_fillClip), field("_fill3Clip", &PowerUpDisplay::_fill3Clip),
     field("_readyClip", &PowerUpDisplay::_readyClip), field("_useClip", &PowerUpDisplay::_useClip)},
    {method("tapPowerUp", &PowerUpDisplay::tapPowerUp), method("tapIconTutorial", &PowerUpDisplay::tapIconTutorial),
     method("tapAutoPowerUp", &PowerUpDisplay::tapAutoPowerUp),
     method("onStockupClosed", &PowerUpDisplay::onStockupClosed)});

void PowerUpDisplay::onStarted() {
    auto* cards = Context::Get<ActiveCards>();
    if (!cards) return;
    _pwupManager = cards->player().powerUpManager();
    _pwupManager->setUseSound(_useClip);
    _pwupManager->onProgressChange.add(this, [this](float progress) {
        if (!_roundOver) updateProgress(progress);
    });
    _pwupManager->onAutoPowerUpsUpdated.add(this, &PowerUpDisplay::updateAutoPowerupDisplay);
    _pwupManager->onAutoPowerUpUsed.add(this, &PowerUpDisplay::handleAutoPowerUpUsed);
    _pwupManager->onBankedPowerUp.add(this, &PowerUpDisplay::handleBankedPowerUp);
    _pwupManager->onNoInventory.add(this, &PowerUpDisplay::noInventory);
    _pwupManager->onExchanged.add(this, &PowerUpDisplay::showNextDraw);
    _pwupManager->onShopClosed.add(this, &PowerUpDisplay::onStockupClosed);
    // The shop behind the glasses sells them as well.
    (*Game::Me())["power_ups"]->OnFrameAfterChange.add(
        this, [this] { bingo::whenRoundMayGoOn(whileAlive(this, [this] { onStockupClosed(); })); });
    _pwupManager->onPowerUpSet.add(this, &PowerUpDisplay::setPowerUpPurchaseCost);
    Context::Get<BingoEnder>()->finishGame.add(this, &PowerUpDisplay::outOfBingosOrBalls);
    setup();
}

void PowerUpDisplay::setup() {
    _ballCaller = Context::Get<BingoBallCaller>();
    _ender = Context::Get<BingoEnder>();
    _shopSwitch = Helpers::settingInt("powerup_shop", 0) == 1;
}

void PowerUpDisplay::setupAutoPowerUp() {
    autoPowerUp = Game::Me()->personal()->getInt("auto_power_up") != 0;
    _pwupManager->setAutoPowerupEnabled(autoPowerUp);
}

// Charging

void PowerUpDisplay::updateProgress(float progress) {
    if (progress >= 1) {
        if (_state == State::Gathering) becomeReady();
    } else if (std::exchange(_state, State::Gathering) == State::Ready)
        startGathering();
    else if (progress > 0)
        SoundPlayer::PlaySoundClip(_fillClip);
}

void PowerUpDisplay::becomeReady() {
    if (!_pwupManager->powerUpReady()) return updateProgressVisual(0);
    SoundPlayer::PlaySoundClip(_fill3Clip);
    _used = false;
    _state = State::Ready;
    const TypeRowPtr& drawn = _pwupManager->powerUp();
    preparePowerUp(drawn ? drawn : _pwupManager->lastPowerUp());
    powerUpReadyAnim();
    if (!drawn || _pwupManager->noInventory()) return noInventory();

    filledEmptyInventory();
    afterSeconds(0.5, [this] {
        if (!autoPowerUp && !_used) SoundPlayer::PlaySoundClip(_readyClip);
    });
    _pwupManager->autoPowerUpFlow();
}

// Daubs that came while the last one was waiting may have filled the charge again.
void PowerUpDisplay::handleBankedPowerUp(float progress) {
    if (_roundOver || progress < 1 || !_used) return;
    _state = State::Gathering;
    updateProgress(progress);
}

// One of those that he has bought takes the place of what was for sale. A visit alone draws nothing anew.
void PowerUpDisplay::onStockupClosed() {
    if (!_pwupManager || _roundOver || !_pwupManager->powerUpReady()) return;
    if (!_pwupManager->noInventory() || !_pwupManager->hasStock()) return;
    _pwupManager->onStockupClosed();
    showNextDraw();
}

void PowerUpDisplay::showNextDraw() {
    _state = State::Gathering;
    updateProgress(1);
}

// Firing

void PowerUpDisplay::tapPowerUp() {
    if (fire() || !comesTooLate()) return;
    say(_pwupManager->noInventory() ? "power_up_too_late_to_buy" : "power_up_too_late");
}

bool PowerUpDisplay::hidesPrize() const {
    const TypeRowPtr powerUp = mayFire() ? _pwupManager->powerUp() : nullptr;
    return powerUp && PowerUpManager::hidesPrize(*powerUp);
}

// A prize that is laid after the last ball could never be daubed, so its power-up is kept.
bool PowerUpDisplay::comesTooLate() const {
    return _ender->ballsAllowed() > 0 && _ender->getBallAmountLeft() < 1 && hidesPrize();
}

bool PowerUpDisplay::mayFire() const {
    return _pwupManager && !_tapLock && !_used && !_roundOver && _state == State::Ready;
}

bool PowerUpDisplay::fire() {
    if (!mayFire() || comesTooLate()) return false;
    if (_pwupManager->noInventory()) {
        if (!Helpers::settingBool(Constants::Settings::PurchasablePowerups, false)) return false;
        if (!_pwupManager->canAffordCurrentPowerup()) {
            if (!_pwupManager->shopOpen()) _pwupManager->openShop();
            return false;
        }
    }
    if (!_pwupManager->powerUp()) return false;
    _readySequence.kill();
    _used = _tapLock = true;
    tapPowerUpAnimGeneric();
    return true;
}

void PowerUpDisplay::tapPowerUpAnimGeneric() {
    _pwupManager->requestUse();
    afterFiring();
}

void PowerUpDisplay::afterFiring() {
    _tapLock = false;
    afterSeconds(0.3, [this] {
        if (_pwupManager) _pwupManager->requestBankedPowerUp();
    });
}

void PowerUpDisplay::tapIconTutorial() {
    if (fire()) lockIcon();
}

// By itself

void PowerUpDisplay::setAutomatic(bool automatic) {
    autoPowerUp = automatic;
    handleAutoPowerUpUsed();  // one may be waiting
}

// Unasked no tickets are spent, nor what hides a prize on the last few balls, which would hardly find it.
void PowerUpDisplay::handleAutoPowerUpUsed() {
    if (!autoPowerUp || !mayFire() || _pwupManager->noInventory() || _pwupManager->waitsForTap()) return;
    if (_ender->nearlyOver() && hidesPrize()) {
        _waitingForBalls = _ender->onContinue.add(this, [this] {
            _waitingForBalls.disconnect();
            handleAutoPowerUpUsed();
        });
        return;
    }
    if (!fire() || Helpers::settingInt(Constants::Settings::AutoPowerUpsCount) != 1) return;
    Context::Get<ActiveCards>()->player().gotAutoPowerup();
    autoPowerUpAnim();
}

void PowerUpDisplay::tapAutoPowerUp() {
    if (_pwupManager) _pwupManager->toggleAutoPowerUp();
}

void PowerUpDisplay::sayWhoFires() {
    say(autoPowerUp ? "auto_power_up_on" : "auto_power_up_off", 0.7f);
}

void PowerUpDisplay::say(const char* text, float scale) {
    SharedQuickPopUp::Make(
        object().toWorld({}), StringLocalized(text).value(),
        {.yOffset = 75, .duration = 1.5f, .scale = scale, .textColor = SharedQuickPopUp::ColoredText::Green});
}

void PowerUpDisplay::updateAutoPowerupDisplay() {
    setAutomatic(_pwupManager->autoPowerupEnabled());
    sayWhoFires();
    SoundPlayer::PlaySoundClip(autoPowerUp ? _autoOnClip : _autoOffClip);
}

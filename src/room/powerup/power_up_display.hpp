#pragma once

#include "common/audio/clip_field.hpp"
#include "data/types/type_row.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/scene/component.hpp"

class BingoBallCaller;
class BingoEnder;
class PowerUpManager;

// The player's power-up in the room: it charges with his daubs, shows what was drawn, and fires at a tap. This is its
// course and its sounds; a subclass draws it. The rules are the PowerUpManager's.
class PowerUpDisplay : public Component {
    REGISTERED_CLASS
public:
    enum class State { Gathering, Ready };

    void tapPowerUp();
    void tapIconTutorial();
    void tapAutoPowerUp();
    void onStockupClosed();

    PowerUpManager* pwupManager() const { return _pwupManager.get(); }
    State state() const { return _state; }
    bool autoPowerUp = false;  // as the manager has it
    void sayWhoFires();        // the game or the player
    virtual void setAutomatic(bool automatic);

protected:
    void onStarted() override;

    virtual void setup();
    virtual void updateProgressVisual(float) {}
    virtual void startGathering() {}
    virtual void powerUpReadyAnim() {}
    virtual void autoPowerUpAnim() {}
    virtual void noInventory() {}
    virtual void setPowerUpPurchaseCost(const TypeRowPtr&, bool) {}
    virtual void filledEmptyInventory() {}
    virtual void preparePowerUp(const TypeRowPtr&) {}
    virtual void tapPowerUpAnimGeneric();  // uses the power-up, and calls afterFiring
    virtual void tapPowerAnimNormal() {}
    virtual void lockIcon() {}
    virtual void setupAutoPowerUp();
    virtual void outOfBingosOrBalls() { _roundOver = true; }
    virtual void updateAutoPowerupDisplay();

    void updateProgress(float progress);
    void afterFiring();

    Ref<BingoBallCaller> _ballCaller;
    Sequence _readySequence;
    bool _used = false;        // what it shows was tapped
    bool _shopSwitch = false;  // more can be bought in the shop

private:
    bool fire();
    bool mayFire() const;
    bool hidesPrize() const;
    bool comesTooLate() const;
    // As large as the panel allows: beside it lie numbers that he is about to daub.
    void say(const char* text, float scale = 0.55f);
    void becomeReady();
    void showNextDraw();
    void handleBankedPowerUp(float progress);
    void handleAutoPowerUpUsed();

    SoundClipPtr _autoOnClip, _autoOffClip, _fillClip, _fill3Clip, _readyClip, _useClip;  // authored

    Ref<PowerUpManager> _pwupManager;
    Ref<BingoEnder> _ender;
    State _state = State::Ready;
    bool _tapLock = false, _roundOver = false;
    ScopedConnection _waitingForBalls;
};

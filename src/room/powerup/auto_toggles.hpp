#pragma once

#include "common/audio/clip_field.hpp"
#include "framework/buttons/shared_toggle.hpp"

class Button;
class PowerUpDisplay;
class PowerUpManager;

// Before a round: whether the game shall daub for the player. The first few times that he switches it on, it says what
// that means.
class SharedAutoPlayToggle : public SharedToggle {
    REGISTERED_CLASS
public:
    static SharedAutoPlayToggle* Make();

    void toggleOn() override;
    void toggleOff() override;

    bool showTutorialOnToggle = true;

protected:
    void onStarted() override;
    bool getServerState() override;
    void saveToServer() override;

private:
    void showTutorial();
    void hideDim();
};

// In the room: whether power-ups fire by themselves. The server keeps the choice for the next round.
class SharedAutoPowerUpToggle : public MonoStateMachine {
    REGISTERED_CLASS
public:
    class ParentState;
    class StateOn;
    class StateOff;
    class StateLocked;  // until the tutorial has explained it

    void tapAutoPowerUp();
    void setBusy(bool busy);

private:
    void onStarted() override;
    void switchTo(bool automatic);
    void setAutomatic(bool automatic);

    // Authored.
    Ref<Button> _onButton, _offButton;
    Ref<PowerUpDisplay> _powerUpDisplay;
    SoundClipPtr _onClip, _offClip;

    Ref<PowerUpManager> _powerUpManager;
    bool _busy = false;
};

// For developers, on the bingo screen: fires each power-up as soon as it is charged, for whoever tells it of the
// charge.
class DevAutoPowerup : public Component {
    REGISTERED_CLASS
public:
    void powerUpManagerProgressChange(float progress);
};

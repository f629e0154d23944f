#pragma once

#include "engine/motion/tween.hpp"
#include "framework/dialogs/mono_modal.hpp"

class Label;
class MonoTextLocalized;

// The first screen after the start. Whoever still has one of its tutorials before him is new, and chooses here how to
// sign in; everybody else passes through. The way on leads by the age gate and the terms, and then to the lobby.
class ModalWelcomeScreen : public MonoModal {
    REGISTERED_CLASS
public:
    class StateFacebookConnected;
    class StateFacebookNotConnected;
    class StateIdle;

    void tapPlay();
    void tapFacebook();
    void tapMyAccount();
    void tapApple();
    void tapLike();
    // For an opening cutscene.
    void enableSignInOptions();
    void playStoryRiggedTutorial();

private:
    void onCreated() override;
    void onStarted() override;
    void setState();
    void setUpApple();
    void showBuildNumber();
    void tellOfLoss(Action next = {});

    void checkAge(Action next);
    void checkTOS(Action next);
    void afterChecks(void (ModalWelcomeScreen::*next)());
    void connectFacebook();
    void connectApple();
    void toLobby();
    void greet();
    void playOpeningStory(Action next);  // once
    void clearStage();
    void playTutorials();
    void transition();

    // Authored.
    Ref<Object> _buttonParent, _iosButton, _facebookPromo;
    Ref<Object> _myAccount;                                // in browsers, whose page has an account already
    Ref<MonoTextLocalized> _guestButton;                   // its label
    Ref<Object> _logo, _cloud, _backgroundZoom, _devMode;  // each may be none
    Ref<Label> buildNumber;                                // may be none
    float _zoomScale = 1.5f, _zoomScaleTime = 35;

    bool _facebookLock = false, _iosLock = false;
    bool _onHisWay = false;  // he has chosen, and the other buttons rest
    bool _leaving = false;
    bool _toldOfLoss = false;
    Tween _zoom;
};

// A plain welcome: a template and nothing more.
class SharedWelcomeScreenGeneric : public Component {
    REGISTERED_CLASS
public:
    static SharedWelcomeScreenGeneric* Make();
};

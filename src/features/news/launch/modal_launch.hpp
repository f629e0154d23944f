#pragma once

#include "engine/motion/sequence.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Button;
class Label;
class MascotEntrence;
class ServerRequest;

// The dialogs with which a mascot tells of something that is new at the library. Roll calls open them by their keys,
// and the back key leaves them open: a present is to be taken.

// This one brings a present, which a row of the settings names and the server pays once.
class ModalLaunch : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalLaunch> initialization, const Text& key);

    void make() override;
    void processInput() override {}
    void setCurrencyDisplay();
    void tapClaim();
    void tapCloseButton();
    void closingAnimation();

private:
    void letMascotLeave(Sequence& sequence);  // once
    void afterProcess(const ServerRequest& req);

    // Authored.
    Ref<MascotEntrence> _mascotEntrance;
    float _afterMascotExitDelay = 0.3f;  // seconds
    int32_t _rewardId = 0;               // below 1 there is none
    Ref<Button> _claimButton;
    Text _currencyStringLocalized;  // the key of a text with two amounts
    Ref<Label> _currencyInfoText, _currencyDisplayText1, _currencyDisplayText2;

    bool _mascotExited = false, _wantsToLeave = false, _leaving = false;
};

// This one only has something to say.
class ModalLaunchAdditionalDaubs : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalLaunchAdditionalDaubs> initialization, const Text& key);

    void processInput() override {}
    void tapCloseButton() { closingAnimation(); }
    void closingAnimation();

private:
    // Authored.
    Ref<MascotEntrence> _mascotEntrance;
    float _afterMascotExitDelay = 0.3f;

    bool _leaving = false;
};

// And this one hands over what comes with the books.
class ModalLaunchProgression : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalLaunchProgression> initialization, const Text& key);

    void processInput() override {}
    void tapClaim();
    void tapCloseButton();

private:
    void afterClaim(const ServerRequest& req);

    bool _wantsToLeave = false;
};

#pragma once

#include "common/localization/text_localized.hpp"
#include "engine/motion/tween.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "fx/tween/named_eases.hpp"

class ServerRequest;
class ToggleStateButton;

// The settings, which slide in from the lobby's right edge: switches on one page, the player's name and accounts on the
// other. Sound, music and voice are the device's. The other switches are the server's: they show what it has stored,
// and so go back when it refuses.
class ModalSettings : public MonoModal {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalSettings> initialization = {}, const Text& prefabKey = "modal_settings");
    void make() override;
    void close() override;

    void tapNotifs();  // asks before it switches them off
    void internalNotifPrompt(bool on);
    void tapNotifButton();  // where the device decides about notifications: asks it, or opens its settings
    void promptYes();

    // For a template with plain buttons in place of switches; they do nothing while `_setupToggles` is set.
    void tapSound();
    void tapMusic();
    void tapNotifications();

    void tapEditName();
    void tapCopyUserID();
    void tapFacebook();
    void tapFacebookOut();
    void tapApple();
    void tapAppleOut();

    void tapSupport();
    void tapFAQ();
    void tapPrivacyPolicy();
    void tapEmailOptin();
    void tapMoreGames();
    void tapDeleteAccount();
    void tapLanguage();
    void tapReferrals();
    void tapDevTools();
    void tapWebstorePurchaseCheck();

private:
    class StateSettings;
    class StateLoadBundles;

    void showPlayer();
    void editName(const Text& written);
    void setUpAudio();
    void setUpSwitches();
    void showNotificationRow();
    void showSwitches();
    Action thenShowStored();
    std::function<void(const ServerRequest&)> thenShowSwitches();
    void setUpAccounts();
    void nameAccount();
    std::function<void(bool connected)> awaitAccount();
    void setUpDoors();
    void showEmailOptIn();

    // Authored.
    Ref<Object> _rect, _otto, _spinLoader, _devArea, _webstoreButton, _copyButton;
    Ref<CanvasGroup> _contentCanvas;
    Ref<Label> _name, _build;
    TextLocalized _textUserId, _textAccount, _textVersion, _setNameText, _notifOffConfirm;
    Ref<Object> _facebook, _facebookConnected, _buttonFacebook, _apple, _appleConnected, _buttonApple;
    Ref<ToggleStateButton> _buttonSound, _buttonMusic, _buttonVoices;
    Ref<ToggleStateButton> _buttonFourCardLayout, _buttonNotifs, _buttonAlerts, _buttonClubInvites;
    Ref<Object> _notifRow, _notifIOSRow, _clubToggle;
    Ref<Object> _buttonDeleteAccount, _buttonEmailOptIn, _supportAlert;
    Ref<Label> _supportMessageCount;
    float _positionOn = 0, _positionOff = 1650;
    AnimationEase _tweenCurve = AnimationEase::EaseInOut1;
    bool _setupToggles = true;

    Tween _slide;
    int _unanswered = 0;  // switches that the server has not confirmed
};

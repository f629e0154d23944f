#include "services/settings/modal_settings.hpp"

#include "common/audio/music_player.hpp"
#include "common/audio/sound_player.hpp"
#include "common/audio/voice_player.hpp"
#include "common/platform/device.hpp"
#include "common/rules/player_room.hpp"
#include "common/settings/config.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/files/settings.hpp"
#include "engine/motion/move.hpp"
#include "features/social/referrals/modal_referrals.hpp"
#include "features/store/web/webstore.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/buttons/toggle_state_button.hpp"
#include "framework/dev/tools/modal_dev_tools.hpp"
#include "framework/dialogs/modal_blocker.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/root/game.hpp"
#include "framework/standard_dialogs/modal_language_select.hpp"
#include "net/commands/account/consent.hpp"
#include "net/commands/account/profile.hpp"
#include "net/commands/social/clubs.hpp"
#include "services/ads/ad_player_on_app_open.hpp"
#include "services/notifications/notification_wrapper.hpp"
#include "services/notifications/offers/notification_offer.hpp"
#include "services/settings/modal_delete_account.hpp"
#include "services/settings/modal_email_opt_in.hpp"
#include "services/settings/modal_more_games.hpp"
#include "services/settings/modal_privacy_settings.hpp"
#include "services/support/support_manager.hpp"

const ClassInfo ModalSettings::info("ModalSettings", &MonoModal::info, makes<ModalSettings>(),
                                    {field("_rect", &ModalSettings::_rect),
                                     field("_otto", &ModalSettings::_otto),
                                     field("_spinLoader", &ModalSettings::_spinLoader),
                                     field("_devArea", &ModalSettings::_devArea),
                                     field("_webstoreButton", &ModalSettings::_webstoreButton),
                                     field("_copyButton", &ModalSettings::_copyButton),
                                     field("_contentCanvas", &ModalSettings::_contentCanvas),
                                     field("_name", &ModalSettings::_name),
                                     field("_build", &ModalSettings::_build),
                                     field("_textUserId", &ModalSettings::_textUserId),
                                     field("_textAccount", &ModalSettings::_textAccount),
                                     field("_textVersion", &ModalSettings::_textVersion),
                                     field("_setNameText", &ModalSettings::_setNameText),
                                     field("_notifOffConfirm", &ModalSettings::_notifOffConfirm),
                                     field("_facebook", &ModalSettings::_facebook),
                                     field("_facebookConnected", &ModalSettings::_facebookConnected),
                                     field("_buttonFacebook", &ModalSettings::_buttonFacebook),
                                     field("_apple", &ModalSettings::_apple),
                                     field("_appleConnected", &ModalSettings::_appleConnected),
                                     field("_buttonApple", &ModalSettings::_buttonApple),
                                     field("_buttonSound", &ModalSettings::_buttonSound),
                                     field("_buttonMusic", &ModalSettings::_buttonMusic),
                                     field("_buttonVoices", &ModalSettings::_buttonVoices),
                                     field("_buttonFourCardLayout", &ModalSettings::_buttonFourCardLayout),
                                     field("_buttonNotifs", &ModalSettings::_buttonNotifs),
                                     field("_buttonAlerts", &ModalSettings::_buttonAlerts),
                                     field("_buttonClubInvites", &ModalSettings::_buttonClubInvites),
                                     field("_notifRow", &ModalSettings::_notifRow),
                                     field("_notifIOSRow", &ModalSettings::_notifIOSRow),
                                     field("_clubToggle", &ModalSettings::_clubToggle),
                                     field("_buttonDeleteAccount", &ModalSettings::_buttonDeleteAccount),
                                     field("_buttonEmailOptIn", &ModalSettings::_buttonEmailOptIn),
                                     field("_supportAlert", &ModalSettings::_supportAlert),
                                     field("_supportMessageCount", &ModalSettings::_supportMessageCount),
                                     field("_positionOn", &ModalSettings::_positionOn),
                                     field("_positionOff", &ModalSettings::_positionOff),
                                     field("_tweenCurve", &ModalSettings::_tweenCurve),
                                     field("_setupToggles", &ModalSettings::_setupToggles)},
                                    {method("tapNotifs", &ModalSettings::tapNotifs),
                                     method("internalNotifPrompt", &ModalSettings::internalNotifPrompt),
                                     method("tapSound", &ModalSettings::tapSound),
                                     method("tapMusic", &ModalSettings::tapMusic),
                                     method("tapNotifications", &ModalSettings::tapNotifications),
                                     method("tapNotifButton", &ModalSettings::tapNotifButton),
                                     method("promptYes", &ModalSettings::promptYes),
                                     method("tapEditName", &ModalSettings::tapEditName),
                                     method("tapCopyUserID", &ModalSettings::tapCopyUserID),
                                     method("tapFacebook", &ModalSettings::tapFacebook),
                                     method("tapFacebookOut", &ModalSettings::tapFacebookOut),
                                     method("tapApple", &ModalSettings::tapApple),
                                     method("tapAppleOut", &ModalSettings::tapAppleOut),
                                     method("tapSupport", &ModalSettings::tapSupport),
                                     method("tapFAQ", &ModalSettings::tapFAQ),
                                     method("tapPrivacyPolicy", &ModalSettings::tapPrivacyPolicy),
                                     method("tapEmailOptin", &ModalSettings::tapEmailOptin),
                                     method("tapMoreGames", &ModalSettings::tapMoreGames),
                                     method("tapDeleteAccount", &ModalSettings::tapDeleteAccount),
                                     method("tapLanguage", &ModalSettings::tapLanguage),
                                     method("tapReferrals", &ModalSettings::tapReferrals),
                                     method("tapDevTools", &ModalSettings::tapDevTools),
                                     method("tapWebstorePurchaseCheck", &ModalSettings::tapWebstorePurchaseCheck)});

namespace {
constexpr double slideSeconds = 0.5;

void logSwitchedOff(std::string_view event, std::string_view suffix, bool off) {
    Helpers::BigDataLog(Helpers::Log_type::Metrics, event, suffix, {{"state", off ? "True" : "False"}});
}

bool onAppStore() {
    return Config::DistributionPlatform() == DistributionPlatform::AppleAppStore;
}

// Phones let the game ask for leave once.
bool mayAskForNotifications() {
    TabulonMLPtr whoIsAsked = Helpers::settingZML("ios_prompt_ml");
    return Helpers::PlatformSupportsPushPrompt() && !NotificationOffer::answered() && whoIsAsked &&
           whoIsAsked->canAfford();
}
}  // namespace

void ModalSettings::Make(Step<ModalSettings> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalSettings>(std::move(initialization), prefabKey);
}

void ModalSettings::make() {
    MonoModal::make();
    _spinLoader->setActive(false);
    _devArea->setActive(Game::Me()->isDev());
    _build->object().setActive(Game::Me()->isDev());
    _build->setText("Build: " + Config::BuildNumber());
    _textVersion.apply({Config::FullVersion()});
    _webstoreButton->setActive(Webstore::webstoreEnabled());
    restWhileAsked(*_webstoreButton->get<Button>(), "WebstoreCheckForPurchase");
    showPlayer();
    setUpAccounts();
    setUpAudio();
    setUpSwitches();
    setUpDoors();

    _rect->setAnchoredPosition({_positionOff + CanvasManager::Padding().right, 0});
    setMoving(true);
    _slide = tween::moveXTo(_rect, _positionOn, slideSeconds)
                 .ease(AnimationCurveLibrary::GetCurve(_tweenCurve))
                 .onComplete([this] {
                     setMoving(false);
                     tween::punchRotation(_otto, -12, 1.6, 3);
                 });
}

void ModalSettings::close() {
    if (closing()) return;
    setClosing();
    setMoving(true);
    onLeaving();
    blocker()->fadeBlocker(slideSeconds);
    _slide.kill();
    _slide = tween::moveXTo(_rect, _positionOff + CanvasManager::Padding().right, slideSeconds)
                 .ease(AnimationCurveLibrary::GetCurve(_tweenCurve))
                 .onComplete([this] { MonoModal::close(); });
}

// Switches

void ModalSettings::setUpAudio() {
    auto bind = [](ToggleStateButton& button, bool mute, void (*setMute)(bool), const char* suffix) {
        button.toggleStateSilent(!mute);
        button.onToggleStateChanged.add([=](bool on, ToggleStateButton&) {
            setMute(!on);
            logSwitchedOff("audio", suffix, !on);
        });
    };
    bind(*_buttonSound, SoundPlayer::Mute(), SoundPlayer::setMute, "_sound");
    bind(*_buttonMusic, MusicPlayer::Mute(), MusicPlayer::setMute, "_music");
    bind(*_buttonVoices, VoicePlayer::Mute(), VoicePlayer::setMute, "_voices");
}

void ModalSettings::setUpSwitches() {
    showNotificationRow();
    _clubToggle->setActive(!Helpers::settingBool("disable_club_invite", false));
    showSwitches();
    Game::Me()->personal()->onUpdate.add(this, [this](TabulonRow*) {
        if (_unanswered == 0) showSwitches();  // also what he switched before he left and came back
        showEmailOptIn();
    });

    auto bind = [this](ToggleStateButton& button, auto change) {
        button.onToggleStateChanged.add(this, [change](bool on, ToggleStateButton&) { change(on); });
    };
    bind(*_buttonFourCardLayout, [this](bool on) {
        ServerBase::SwitchPersonal(Helpers::FourCardLayoutSetting, on ? "1" : "-1", thenShowSwitches());
    });
    bind(*_buttonAlerts, [this](bool on) {
        ServerBase::ToastsSet(on ? 0 : 1, thenShowSwitches());
        logSwitchedOff("toasts", "_state", !on);
    });
    bind(*_buttonClubInvites, [this](bool on) { ServerBase::AlliancesInviteToggle(on ? 0 : 1, thenShowSwitches()); });
    bind(*_buttonNotifs, [this](bool on) {
        _buttonNotifs->toggleStateSilent(!on);  // not yet
        tapNotifs();
    });
}

// A question first where one is due; on Apple's devices the way to their own settings, elsewhere a switch.
void ModalSettings::showNotificationRow() {
    bool asks = onAppStore() || mayAskForNotifications();
    _notifRow->setActive(!asks);
    _notifIOSRow->setActive(asks);
}

void ModalSettings::showSwitches() {
    TabulonRowPtr personal = Game::Me()->personal();
    _buttonFourCardLayout->toggleStateSilent(Helpers::is4CardLayoutSet());
    _buttonNotifs->toggleStateSilent(!personal->getBool("notifs_disabled"));
    _buttonAlerts->toggleStateSilent(!personal->getBool("enabled_toast"));  // in spite of their names, 0 is on
    _buttonClubInvites->toggleStateSilent(!personal->getBool("enabled_club_invites"));
}

Action ModalSettings::thenShowStored() {
    ++_unanswered;
    return whileAlive(this, [this] {
        if (--_unanswered == 0) showSwitches();
    });
}

std::function<void(const ServerRequest&)> ModalSettings::thenShowSwitches() {
    return [show = thenShowStored()](const ServerRequest&) { show(); };
}

void ModalSettings::tapSound() {
    if (!_setupToggles) SoundPlayer::setMute(!SoundPlayer::Mute());
}

void ModalSettings::tapMusic() {
    if (!_setupToggles) MusicPlayer::setMute(!MusicPlayer::Mute());
}

// Notifications

void ModalSettings::tapNotifications() {
    if (!_setupToggles) internalNotifPrompt(_buttonNotifs->on());
}

void ModalSettings::tapNotifs() {
    if (!_buttonNotifs->on()) {
        NotificationWrapper::LeadToWhatForbids();
        return internalNotifPrompt(true);
    }
    ModalConfirm1::MakeParting(_notifOffConfirm, whileAlive(this, [this] { internalNotifPrompt(false); }));
}

void ModalSettings::internalNotifPrompt(bool on) {
    using Permission = NotificationWrapper::Permission;
    _buttonNotifs->toggleStateSilent(on);
    Settings::current().set(NotificationWrapper::PreferenceKey(), on);
    NotificationWrapper::SetUserPushNotificationState(on ? Permission::Authorized : Permission::Denied,
                                                      thenShowStored());
}

void ModalSettings::tapNotifButton() {
    if (!mayAskForNotifications()) return Helpers::OpenIOSNativeSettings();
    NotificationOffer::accept(whileAlive(this, [this](bool) {
        showNotificationRow();
        showSwitches();
    }));
}

void ModalSettings::promptYes() {
    NotificationOffer::accept({});
    internalNotifPrompt(true);
}

// Doors

void ModalSettings::setUpDoors() {
    constexpr int32_t DeleteAccountHardwareWhiteListId = 550;
    List offered = Helpers::settingList(DeleteAccountHardwareWhiteListId).value_or(List());
    Value hardware = nameOf(Config::HardwarePlatform());
    _buttonDeleteAccount->setActive(Game::Me()->isDev() || std::ranges::count(offered, hardware) > 0);
    showEmailOptIn();
    SupportManager::showUnread(*this, *_supportAlert, *_supportMessageCount);
}

void ModalSettings::showEmailOptIn() {
    _buttonEmailOptIn->setActive(Helpers::settingZML(Constants::Settings::EmailOptInML, 1)->canAfford() &&
                                 Helpers::PlatformSupportsPushPrompt());
}

void ModalSettings::tapEmailOptin() {
    ModalEmailOptIn::Make([this](ModalEmailOptIn& optIn) { optIn.onClose.add(this, &ModalSettings::showEmailOptIn); });
}

void ModalSettings::tapSupport() {
    SupportManager::openSupport();
}
void ModalSettings::tapFAQ() {
    SupportManager::openQuestions();
}
void ModalSettings::tapPrivacyPolicy() {
    ModalPrivacySettings::Make();
}
void ModalSettings::tapMoreGames() {
    ModalMoreGames::Make();
}
void ModalSettings::tapDeleteAccount() {
    ModalDeleteAccount::Make();
}

void ModalSettings::tapLanguage() {
    ModalLanguageSelect::Make();
}

// Sharing leads out of the game for a moment.
void ModalSettings::tapReferrals() {
    AdPlayerOnAppOpen::claimDisableInterAdThread();
    ModalReferrals::Make(
        [](ModalReferrals& invitations) { invitations.onClose.add(AdPlayerOnAppOpen::releaseDisableInterAdThread); });
}

void ModalSettings::tapDevTools() {
    ModalDevTools::Make();
}

void ModalSettings::tapWebstorePurchaseCheck() {
    _spinLoader->setActive(true);
    Webstore::CheckForPurchase(whileAlive(this, [this] { _spinLoader->setActive(false); }), false);
}

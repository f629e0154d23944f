#include "boot/welcome/modal_welcome_screen.hpp"

#include "base/life/callback.hpp"
#include "boot/dialogs/modal_age_verification.hpp"
#include "boot/dialogs/terms_dialogs.hpp"
#include "common/localization/mono_text_localized.hpp"
#include "common/platform/navigation.hpp"
#include "common/platform/player_switches.hpp"
#include "common/settings/config.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/user/user.hpp"
#include "engine/draw/renderer.hpp"
#include "engine/files/settings.hpp"
#include "engine/motion/move.hpp"
#include "engine/services/device/device.hpp"
#include "engine/text/label.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "net/commands/account/consent.hpp"
#include "services/accounts/authentications.hpp"
#include "services/notifications/notification_wrapper.hpp"

class ModalWelcomeScreen::StateFacebookConnected : public MonoState {};
class ModalWelcomeScreen::StateFacebookNotConnected : public MonoState {};
class ModalWelcomeScreen::StateIdle : public MonoState {};

const ClassInfo ModalWelcomeScreen::info(
    "ModalWelcomeScreen", &MonoModal::info, makes<ModalWelcomeScreen>(),
    {field("_buttonParent", &ModalWelcomeScreen::_buttonParent), field("_iosButton", &ModalWelcomeScreen::_iosButton),
     field("_facebookPromo", &ModalWelcomeScreen::_facebookPromo), field("_myAccount", &ModalWelcomeScreen::_myAccount),
     field("_guestButton", &ModalWelcomeScreen::_guestButton), field("_logo", &ModalWelcomeScreen::_logo),
     field("_cloud", &ModalWelcomeScreen::_cloud), field("_backgroundZoom", &ModalWelcomeScreen::_backgroundZoom),
     field("_devMode", &ModalWelcomeScreen::_devMode), field("buildNumber", &ModalWelcomeScreen::buildNumber),
     field("_zoomScale", &ModalWelcomeScreen::_zoomScale),
     field("_zoomScaleTime", &ModalWelcomeScreen::_zoomScaleTime)},
    {method("tapPlay", &ModalWelcomeScreen::tapPlay), method("tapFacebook", &ModalWelcomeScreen::tapFacebook),
     method("tapMyAccount", &ModalWelcomeScreen::tapMyAccount), method("tapApple", &ModalWelcomeScreen::tapApple),
     method("tapLike", &ModalWelcomeScreen::tapLike),
     method("enableSignInOptions", &ModalWelcomeScreen::enableSignInOptions),
     method("playStoryRiggedTutorial", &ModalWelcomeScreen::playStoryRiggedTutorial)});
const ClassInfo SharedWelcomeScreenGeneric::info("SharedWelcomeScreenGeneric", &Component::info,
                                                 makes<SharedWelcomeScreenGeneric>());

namespace {
// The newcomer sees the opening story before he chooses.
bool riggedFirstGame() {
    return Helpers::settingInt("rigged_ftue", 0) == 1;
}

int32_t sessionsPlayed() {
    TabulonRowSet* stats = Game::Me() ? Game::Me()->getRowSet("stats") : nullptr;
    TabulonRowPtr sessions = stats ? stats->get("sessions") : nullptr;
    return sessions ? sessions->getInt("c") : 0;
}
}  // namespace

void ModalWelcomeScreen::onCreated() {
    MonoModal::onCreated();
    for (const Ref<Object>& hidden : {_devMode, _logo, _buttonParent})
        if (hidden) hidden->setActive(false);
}

void ModalWelcomeScreen::onStarted() {
    MonoModal::onStarted();
    setLayer(CanvasManager::Layer::UI);
    if (_cloud) tween::moveBy(_cloud, {3200, 0}, 60).ease(Ease::Linear).loops(-1);
    setState();
    setUpApple();
    showBuildNumber();
    bool noRoom = !Settings::current().lasts(), forgets = noRoom || DeviceService::forgets();
    Text warning = noRoom ? "account_no_room" : "account_forgotten";
    if (forgets) _facebookPromo->get<MonoTextLocalized>()->textDisplay().setKey(warning);
    bool mayConnect = sessionsPlayed() > 0 && !PublishingEngine::AuthenticationFacebook::Connected();
    _facebookPromo->setActive(forgets || mayConnect);
    _myAccount->setActive(Config::DistributionPlatform() == DistributionPlatform::FacebookCanvas);
    if (riggedFirstGame() && !_onHisWay) playStoryRiggedTutorial();
}

void ModalWelcomeScreen::setState() {
    if (!Helpers::TutorialsAvailable(Helpers::TutorialsOf(*this))) {
        if (PublishingEngine::knownByAccount()) Settings::current().remove(Settings::lost);
        Action toLobby = whileAlive(this, [this] { this->toLobby(); });
        if (!std::exchange(_onHisWay, true)) tellOfLoss(whileAlive(this, [this, toLobby] { checkAge(toLobby); }));
        return;
    }
    if (_logo) _logo->setActive(true);
    if (_backgroundZoom && !_zoom.active()) _zoom = tween::scaleTo(_backgroundZoom, _zoomScale, _zoomScaleTime);
    if (!riggedFirstGame()) _buttonParent->setActive(true);
    bool connected = PublishingEngine::AuthenticationFacebook::Connected();
    toState(connected ? StateClass::of<StateFacebookConnected>() : StateClass::of<StateFacebookNotConnected>());
    if (_buttonParent->activeSelf()) tellOfLoss();
}

// To whoever had another shelf here this is no welcome. His way back are the choices below, or those of the settings.
void ModalWelcomeScreen::tellOfLoss(Action next) {
    if (!Settings::current().has(Settings::lost) || std::exchange(_toldOfLoss, true)) return next ? next() : void();
    ModalMessage::Make(StringLocalized("card_lost_text"), [next](ModalMessage& message) {
        message.initTitle(StringLocalized("card_lost_title"));
        message.onClose.add([next] {
            Settings::current().remove(Settings::lost);
            if (next) next();
        });
    });
}

void ModalWelcomeScreen::setUpApple() {
    bool iOS = Config::HardwarePlatform() == HardwarePlatform::iOS;
    bool connected = PublishingEngine::AuthenticationApple::Connected();
    _iosButton->setActive(iOS && !connected);
    // In a browser the page has an account by itself, and he may have another.
    bool browser = Config::DistributionPlatform() == DistributionPlatform::FacebookCanvas;
    bool byFacebook = !browser && PublishingEngine::AuthenticationFacebook::Connected();
    if (byFacebook || (iOS && connected)) _guestButton->textDisplay().setKey("button_play");
}

void ModalWelcomeScreen::showBuildNumber() {
    if (!buildNumber) return;
    buildNumber->setText("Build: " + Config::BuildNumber());
    buildNumber->object().setActive(Game::Me() && Game::Me()->getInt("dev") == 1);
}

void ModalWelcomeScreen::enableSignInOptions() {
    _buttonParent->setActive(true);
    setState();
}

void ModalWelcomeScreen::playStoryRiggedTutorial() {
    playOpeningStory(whileAlive(this, [this] { enableSignInOptions(); }));
}

void ModalWelcomeScreen::playOpeningStory(Action next) {
    Text key = data().value_or(Map())["tutorial_key_cutscene"].text("progressionCutsceneIntroWelcomeScreen");
    Renderer::dissolve();
    _buttonParent->setActive(false);
    Helpers::TriggerTutorialWithKey(key, next, [next](bool) { next(); });
}

void ModalWelcomeScreen::tapPlay() {
    if (!_onHisWay) afterChecks(&ModalWelcomeScreen::toLobby);
}

void ModalWelcomeScreen::tapFacebook() {
    if (!_onHisWay && !std::exchange(_facebookLock, true)) afterChecks(&ModalWelcomeScreen::connectFacebook);
}

// Who has played on another device need not begin as a newcomer: the page begins anew, and asks for his number.
void ModalWelcomeScreen::tapMyAccount() {
    if (!_onHisWay) PublishingEngine::FacebookDisconnect({}, {}, {});
}

void ModalWelcomeScreen::tapApple() {
    if (Config::HardwarePlatform() != HardwarePlatform::iOS) return;
    if (!_onHisWay && !std::exchange(_iosLock, true)) afterChecks(&ModalWelcomeScreen::connectApple);
}

void ModalWelcomeScreen::tapLike() {
    constexpr int32_t likeAddress = 19;
    Helpers::OpenUrl(Helpers::settingString(likeAddress));
}

void ModalWelcomeScreen::afterChecks(void (ModalWelcomeScreen::*next)()) {
    _onHisWay = true;
    checkAge(whileAlive(this, [this, next] { (this->*next)(); }));
}

void ModalWelcomeScreen::checkAge(Action next) {
    if (!ModalAgeVerification::Prompt() || ModalAgeVerification::AgeVerified()) return checkTOS(next);
    ModalAgeVerification::Make(whileAlive(this, [this, next] { checkTOS(next); }));
}

void ModalWelcomeScreen::checkTOS(Action next) {
    constexpr int32_t onlyWhereTheLawAsks = 135;
    if (Helpers::AcceptedTerms()) return next();
    if (Helpers::settingInt(onlyWhereTheLawAsks) != 0 && !Helpers::RequiresPrompt()) {
        NotificationWrapper::UserDidProvideConsent(true);
        ServerBase::TermsAccept();
        return next();
    }
    ModalTermsAccept::Make([next](ModalTermsAccept& modal) { modal.onTapAccepted.add(next); });
    toState<StateIdle>();
}

// Who cannot be signed in goes on as a guest. An account may keep the player waiting: meanwhile he can choose again.
void ModalWelcomeScreen::connectFacebook() {
    _onHisWay = false;
    PublishingEngine::FacebookConnect("contextLoadAssetBundles", whileAlive(this, [this](bool) { toLobby(); }),
                                      "contextLoadUser");
}

void ModalWelcomeScreen::connectApple() {
    _onHisWay = false;
    auto answered = [welcome = Ref(this)](bool connected) {
        if (connected) Helpers::Log("We were successful in signing in to apple!");
        if (welcome) welcome->toLobby();
    };
    PublishingEngine::ForcePromptConnect(AuthenticationPlatform::Apple, "contextLoadAssetBundles", answered,
                                         "contextLoadUser");
}

void ModalWelcomeScreen::toLobby() {
    _onHisWay = true;
    if (std::exchange(_leaving, true)) return;
    if (!Helpers::TutorialsAvailable(Helpers::TutorialsOf(*this))) return playTutorials();
    whenNothingOpen(whileAlive(this, [this] { greet(); }));
}

// Whoever is new hears first why the books are pale. What says why an account has not let him in is read before that,
// and terms that are still closing would take the story along.
void ModalWelcomeScreen::greet() {
    playOpeningStory(whileAlive(this, [this] {
        clearStage();
        playTutorials();
    }));
}

// The story has led him into the room. What comes next is on its way, and he would have the title before him again.
void ModalWelcomeScreen::clearStage() {
    for (Object* each : object().children()) each->setActive(each == _backgroundZoom.get());
}

// A tutorial may open a dialog that leads on by itself. Where it leaves the player here, or is refused, the lobby is
// next.
void ModalWelcomeScreen::playTutorials() {
    Action leave = whileAlive(this, [this] { transition(); });
    Helpers::TriggerTutorials(Helpers::TutorialsOf(*this), leave, [leave](bool played) {
        if (!played || MonoModal::OpenModals().empty()) leave();
    });
}

void ModalWelcomeScreen::transition() {
    ModalScreenTransition::cover(whileAlive(this, [] { Game::loadContext(User::getLobbyContext()); }));
}

SharedWelcomeScreenGeneric* SharedWelcomeScreenGeneric::Make() {
    return Helpers::Create<SharedWelcomeScreenGeneric>("shared/SharedWelcomeScreenGeneric");
}

#include <algorithm>

#include "common/localization/mono_text_localized.hpp"
#include "common/settings/config.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/services/device/sharing.hpp"
#include "engine/services/people/social.hpp"
#include "engine/ui/button.hpp"
#include "features/social/names/own_name.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/root/game.hpp"
#include "framework/standard_dialogs/modal_user_input.hpp"
#include "framework/widgets/shared_quick_popup.hpp"
#include "services/accounts/authentications.hpp"
#include "services/ads/ad_player_on_app_open.hpp"
#include "services/settings/modal_settings.hpp"

// The page of the settings that says who the player is.
namespace {
// The screens between an account's answer and the lobby of the player whom it names.
constexpr const char *loadingUser = "contextLoadUser", *loadingPacks = "contextLoadAssetBundles";

// The device has several accounts, and one that counts more has said who plays.
bool leadsElsewhere(AuthenticationPlatform account) {
    const PublishingSession* session = PublishingEngine::CurrentSession();
    return session && session->getConnectionState(account) == PublishingSession::ConnectedState::CrossConnected;
}

// Whoever hands the device to somebody else must know whether that one goes on in his place.
StringLocalized questionBeforeParting(AuthenticationPlatform from) {
    auto left = PublishingEngine::AuthenticationPriorities(Config::DistributionPlatform());
    auto next = std::ranges::find_if(left, [from](AuthenticationPlatform account) {
        return account != from &&
               (account == AuthenticationPlatform::DeviceID || PublishingEngine::connectedToPlatform(account));
    });
    if (next == left.end()) return StringLocalized("account_other_confirm");
    bool changes = leadsElsewhere(*next);
    return StringLocalized(changes ? "account_disconnect_confirm" : "account_disconnect_same");
}
}  // namespace

class ModalSettings::StateSettings : public StateOf<ModalSettings> {
    void enter() override { _m->_contentCanvas->setInteractable(true); }
};

// From the tap on an account until the loading screen takes over.
class ModalSettings::StateLoadBundles : public StateOf<ModalSettings> {
    void enter() override {
        _m->_contentCanvas->setInteractable(false);
        _m->_spinLoader->setActive(true);
    }
    void exit() override {
        if (!_m->ending()) _m->_spinLoader->setActive(false);
    }
};

void ModalSettings::showPlayer() {
    _textUserId.apply({Game::Me()->id()});
    auto updateName = [this](TabulonRow* = nullptr) { _name->setTypedText(Game::Me()->name()); };
    Game::Me()->defaultRow()->onUpdate.add(this, updateName);
    updateName();
}

void ModalSettings::tapEditName() {
    editName(Game::Me()->name());
}

void ModalSettings::editName(const Text& written) {
    OwnName::Edit again = whileAlive(this, [this](const Text& refused) { editName(refused); });
    ModalUserInput::Make(written, _setNameText, OwnName::saving(again), [](ModalUserInput& input) {
        input.setCharacterCountBounds(Helpers::settingInt("username_max", 32), Helpers::settingInt("username_min", 0));
    });
}

void ModalSettings::tapCopyUserID() {
    SharingService::copy(Game::Me()->id());
    SharedQuickPopUp::Make(
        _copyButton->worldPosition(), StringLocalized("settings_copied").value(),
        {.yOffset = 45, .duration = 1.5f, .textColor = SharedQuickPopUp::ColoredText::ProgressionLightPurple});
}

void ModalSettings::setUpAccounts() {
    toState<StateSettings>();
    _facebook->setActive(Config::DistributionPlatform() != DistributionPlatform::FacebookCanvas);
    _facebookConnected->setActive(PublishingEngine::AuthenticationFacebook::Connected());
    _buttonFacebook->setActive(!_facebookConnected->activeSelf());
    _apple->setActive(Config::DistributionPlatform() == DistributionPlatform::AppleAppStore);
    _appleConnected->setActive(PublishingEngine::AuthenticationApple::Connected());
    _buttonApple->setActive(!_appleConnected->activeSelf());
    if (!_apple->activeSelf()) nameAccount();
    if (!leadsElsewhere(AuthenticationPlatform::Apple)) return;
    _appleConnected->get<Button>()->setInteractable(false);
    _appleConnected->child("state")->get<MonoTextLocalized>()->textDisplay().setKey("account_elsewhere");
    _appleConnected->child("tick")->setActive(false);
    Object& with = *_appleConnected->child("with");
    with.get<MonoTextLocalized>()->textDisplay().setKey("account_apple");
    with.setOffsetMin({-with.offsetMax().x, with.offsetMin().y});  // in the middle
}

// He needs that name on his next device. In a browser, which is nobody without an account, he can only change it for
// another.
void ModalSettings::nameAccount() {
    Value name = SocialService::login()["name"];
    if (name.none() || !PublishingEngine::AuthenticationFacebook::Connected()) return;
    bool inBrowser = !_facebook->activeSelf();
    _textAccount.setText(StringLocalized(inBrowser ? "account_way_back" : "account_named", {name}));
    Object& account = _textAccount.textDisplays().front()->object();
    account.setActive(true);
    account.child("other")->setActive(inBrowser);
    _facebookConnected->child("state")->setActive(false);
}

// While an account keeps the player outside the game, no film greets his return.
std::function<void(bool)> ModalSettings::awaitAccount() {
    toState<StateLoadBundles>();
    AdPlayerOnAppOpen::claimDisableInterAdThread();
    return [settings = Ref(this)](bool connected) {
        AdPlayerOnAppOpen::releaseDisableInterAdThread();
        if (settings && !connected) settings->toState<StateSettings>();
    };
}

void ModalSettings::tapFacebook() {
    if (PublishingEngine::AuthenticationFacebook::Connected()) return;
    PublishingEngine::FacebookConnect(loadingPacks, awaitAccount(), loadingUser);
}

void ModalSettings::tapApple() {
    if (PublishingEngine::AuthenticationApple::Connected()) return;
    PublishingEngine::ForcePromptConnect(AuthenticationPlatform::Apple, loadingPacks, awaitAccount(), loadingUser);
}

void ModalSettings::tapFacebookOut() {
    if (!PublishingEngine::AuthenticationFacebook::Connected()) return;
    ModalConfirm1::MakeParting(questionBeforeParting(AuthenticationPlatform::Facebook),
                               Action([] { PublishingEngine::FacebookDisconnect(loadingPacks, {}, loadingUser); }));
}

void ModalSettings::tapAppleOut() {
    if (!PublishingEngine::AuthenticationApple::Connected()) return;
    ModalConfirm1::MakeParting(questionBeforeParting(AuthenticationPlatform::Apple),
                               Action([] { PublishingEngine::AppleDisconnect(loadingPacks, {}, loadingUser); }));
}

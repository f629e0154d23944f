#include "services/settings/modal_delete_account.hpp"

#include "base/text/characters.hpp"
#include "common/platform/navigation.hpp"
#include "common/settings/logging.hpp"
#include "engine/files/settings.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "engine/ui/input_field.hpp"
#include "features/social/chat/shared_chat_client.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/standard_dialogs/draft.hpp"
#include "net/commands/account/consent.hpp"
#include "net/realtime/socket_manager.hpp"
#include "services/accounts/authentications.hpp"
#include "services/support/support_manager.hpp"

using Deletion = ModalDeleteAccount;

const ClassInfo Deletion::info(
    "ModalDeleteAccount", &MonoModalAnimated::info, makes<Deletion>(),
    {field("_bannerText", &Deletion::_bannerText), field("_stepOneBannerText", &Deletion::_stepOneBannerText),
     field("_stepTwoBannerText", &Deletion::_stepTwoBannerText),
     field("_stepThreeBannerText", &Deletion::_stepThreeBannerText),
     field("_stepFourBannerText", &Deletion::_stepFourBannerText),
     field("_confirmButtonThree", &Deletion::_confirmButtonThree), field("_banner", &Deletion::_banner),
     field("_closeButton", &Deletion::_closeButton), field("_stepThreeTopText", &Deletion::_stepThreeTopText),
     field("_inputField", &Deletion::_inputField)},
    {method("tapToStepTwo", &Deletion::tapToStepTwo), method("tapToStepThree", &Deletion::tapToStepThree),
     method("validateInput", &Deletion::validateInput), method("tapStartDeletion", &Deletion::tapStartDeletion),
     method("tapFinishStepFour", &Deletion::tapFinishStepFour)});

namespace {
constexpr const char* wordToType = "delete";

// Else they would open the game of whoever plays on this device next.
void forgetAccounts() {
    using Account = PublishingEngine::Authenication;
    for (AuthenticationPlatform platform : Account::withLogout)
        if (PublishingEngine::connectedToPlatform(platform)) Account::forget(platform);
}
}  // namespace

class Deletion::ParentState : public StateOf<Deletion> {
protected:
    void showTitle(TextLocalized& title) { _m->_bannerText->setText(title.value()); }
};

class Deletion::StateConfirmOne : public ParentState {
    void enter() override { showTitle(_m->_stepOneBannerText); }
};

class Deletion::StateConfirmTwo : public ParentState {
    void enter() override { showTitle(_m->_stepTwoBannerText); }
};

class Deletion::StateConfirmThree : public ParentState {
    void enter() override {
        showTitle(_m->_stepThreeBannerText);
        _m->validateInput(_m->_inputField->text());
    }
};

class Deletion::StateLoading : public ParentState {
    void enter() override {
        show(false);
        SocketManager::Leave();  // there, somebody who has gone counts as thrown out
        ServerBase::DeleteAccount(whileHere([this](const ServerRequest& reply) { answered(reply.wasSuccessful()); }));
        if (auto* chat = SharedChatClient::Singleton()) chat->hideChat();
    }
    void exit() override { show(true); }

    void show(bool shown) {
        _m->_banner->setActive(shown);
        _m->_closeButton->setActive(shown);
    }

    void answered(bool deleted) {
        if (deleted) {
            forgetAccounts();
            forgetAllDrafts();
            Settings::current().flush();  // also when he ends the game at once
            SupportManager::Instance()->deletePlayer();
            return void(toState<StateConfirmFinal>());
        }
        Helpers::LogError("Delete account failed");
        SocketManager::StartSingleton();
        toState<StateConfirmThree>();
        ModalMessage::Make(StringLocalized("delete_account_failed"));
    }
};

class Deletion::StateConfirmFinal : public ParentState {
    void enter() override {
        showTitle(_m->_stepFourBannerText);
        _m->_closeButton->setActive(false);
    }
};

void Deletion::Make(Step<ModalDeleteAccount> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalDeleteAccount>(std::move(initialization), prefabKey);
}

void Deletion::make() {
    MonoModalAnimated::make();
    _stepThreeTopText.apply({wordToType});
    _inputField->onChange.add(this, [this](const std::string& typed) { validateInput(typed); });
    toState<StateConfirmOne>();
}

void Deletion::processInput() {
    if (!state<StateLoading>() && !state<StateConfirmFinal>()) close();
}

void Deletion::tapToStepTwo() {
    if (state<StateConfirmOne>()) toState<StateConfirmTwo>();
}

void Deletion::tapToStepThree() {
    if (state<StateConfirmTwo>()) toState<StateConfirmThree>();
}

void Deletion::validateInput(const Text& typed) {
    _confirmButtonThree->setInteractable(Characters::lower(typed.view()) == wordToType);
}

void Deletion::tapStartDeletion() {
    if (state<StateConfirmThree>() && Characters::lower(_inputField->text()) == wordToType) toState<StateLoading>();
}

void Deletion::tapFinishStepFour() {
    Helpers::QuitGame();
}

#include "services/settings/modal_email_opt_in.hpp"

#include "base/text/format.hpp"
#include "base/text/strings.hpp"
#include "common/base/texts.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/user/user.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "engine/ui/input_field.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/root/game.hpp"
#include "net/commands/account/consent.hpp"
#include "net/pipeline/server_request.hpp"
#include "services/notifications/notification_wrapper.hpp"

using OptIn = ModalEmailOptIn;

const ClassInfo OptIn::info("ModalEmailOptIn", &MonoModalAnimated::info, makes<OptIn>(),
                            {field("_rewardText", &OptIn::_rewardText), field("_inputField", &OptIn::_inputField),
                             field("_buttonSubmit", &OptIn::_buttonSubmit), field("_textValid", &OptIn::_textValid),
                             field("_emailRewardLocalized", &OptIn::_emailRewardLocalized)},
                            {method("checkInputEmail", &OptIn::checkInputEmail),
                             method("tapSubmit", &OptIn::tapSubmit)});

class OptIn::ParentState : public StateOf<OptIn> {};
class OptIn::StateDefault : public ParentState {};
class OptIn::StateThanks : public ParentState {};

void OptIn::Make(Step<ModalEmailOptIn> initialization, const Text& prefabKey) {
    MonoModal::Make<OptIn>(std::move(initialization), prefabKey);
}

void OptIn::make() {
    auto tokens = Helpers::settingZML(Constants::Settings::EmailOptInReward, 1)->tokens();
    _emailRewardLocalized.apply({Format::grouped(tokens.empty() ? 0 : tokens.front()->target())});
    _rewardText->setText(Strings::replace(_emailRewardLocalized.value(), "\\n", "\n"));
    toState<StateDefault>();
    _inputField->onChange.add(this, [this](const std::string&) { checkInputEmail(_inputField->trimmed()); });
    checkInputEmail(_inputField->trimmed());
    restWhileAsked(*_buttonSubmit, "OptInEmail");
    // He may have sent it before he left and came back.
    Game::Me()->personal()->onUpdate.add(this, [this](TabulonRow* mine) {
        if (mine->getBool("email_opt_in") && !state<StateThanks>()) toState<StateThanks>();
    });
    MonoModalAnimated::make();
}

void OptIn::checkInputEmail(const Text& typed) {
    bool valid = Helpers::isEmailValid(typed);
    _buttonSubmit->object().setActive(valid);
    _textValid->setActive(!typed.empty() && !valid);
}

void OptIn::tapSubmit() {
    NotificationWrapper::SetUserEmail(_inputField->trimmed());
    ServerBase::OptInEmail([self = Ref(this)](const ServerRequest& reply) {
        if (reply.wasSuccessful()) return void(ModalItemsReceived::Make(reply));
        if (Game::Me()->personal()->getBool("email_opt_in")) return;  // he has asked twice
        if (self) self->toState<StateDefault>();
        apologizeForReward();
    });
    if (onEmailSent) onEmailSent();
    toState<StateThanks>();
}

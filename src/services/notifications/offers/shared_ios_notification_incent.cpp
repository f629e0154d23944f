/*
 * Runs the panel as a state machine. detectState() picks the first state on start; only
 * StateNeverAsked lets a tap through, which leads by way of a confirmation to StateJustAsked and
 * NotificationOffer::accept(), and on permission to StateBecameRegistered.
 */
#include "services/notifications/offers/shared_ios_notification_incent.hpp"

#include "base/life/callback.hpp"
#include "common/settings/config.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/files/settings.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "services/notifications/notification_wrapper.hpp"
#include "services/notifications/offers/notification_offer.hpp"

using Incentive = SharedIOSNotificationIncent;

const ClassInfo Incentive::info("SharedIOSNotificationIncent", &MonoStateMachine::info, makes<Incentive>(),
                                {field("_reward", &Incentive::_reward),
                                 field("_registerForPush", &Incentive::_registerForPush)},
                                {method("tapPrompt", &Incentive::tapPrompt)});

class Incentive::ParentState : public StateOf<Incentive> {};
class Incentive::StateNotAvailable : public ParentState {};
class Incentive::StateAlreadyAsked : public ParentState {};
class Incentive::StateNeverAsked : public ParentState {
    // Reads _payout, so detectState() must have filled it before this state is entered.
    void enter() override { _m->_reward->show(_m->_payout); }
};
class Incentive::StateJustAsked : public ParentState {};
class Incentive::StateBecameRegistered : public ParentState {};

// Null when the scene object could not be made.
Incentive* Incentive::Make(Object* parent) {
    Object* made = Helpers::CreateSceneObject("shared/sharedIOSNotificationIncent", parent);
    return made ? made->get<Incentive>() : nullptr;
}

void Incentive::onStarted() {
    MonoStateMachine::onStarted();
    detectState();
}

void Incentive::detectState() {
    // Comes first: an Authorized player who has had the bonus ends in StateNotAvailable, not in
    // StateAlreadyAsked.
    if (Config::DistributionPlatform() != DistributionPlatform::AppleAppStore || NotificationOffer::paid())
        return (void)toState<StateNotAvailable>();
    if (NotificationWrapper::GetUserPermissionState() == NotificationWrapper::Permission::Authorized)
        return (void)toState<StateAlreadyAsked>();
    _payout = Helpers::settingZML("notif_incent");
    // A stored 1 means the player already wants notifications, so nothing is offered even though
    // the state is not Authorized.
    bool wanted = Settings::current().integer(NotificationWrapper::PreferenceKey()) == 1;
    _payout && !wanted ? (void)toState<StateNeverAsked>() : (void)toState<StateNotAvailable>();
}

void Incentive::tapPrompt() {
    if (!state<StateNeverAsked>()) return;
    ModalConfirm1::Make(_registerForPush, Action(whileAlive(this, [this] { promptYes(); })),
                        [](ModalConfirm1& question) { question.setLayer(CanvasManager::Layer::TopMost); });
}

void Incentive::promptYes() {
    // Tested again because the state may have changed while the question was open. Moving on
    // before accept() keeps a second yes from prompting twice.
    if (!state<StateNeverAsked>()) return;
    toState<StateJustAsked>();
    NotificationOffer::accept(whileAlive(this, [this](bool allowed) {
        // After a refusal the panel stays in StateJustAsked, where taps do nothing.
        if (allowed) toState<StateBecameRegistered>();
    }));
}

#include "services/settings/modal_privacy_settings.hpp"

#include "common/analytics/analytics_manager.hpp"
#include "common/platform/navigation.hpp"
#include "common/platform/player_switches.hpp"
#include "common/settings/config.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "engine/ui/button.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/root/game.hpp"
#include "net/commands/account/consent.hpp"
#include "services/ads/ad_player.hpp"
#include "services/notifications/notification_wrapper.hpp"

using Privacy = ModalPrivacySettings;

class Privacy::StateOptOut : public MonoState {};
class Privacy::StateOptedOut : public MonoState {};
class Privacy::StateLoading : public MonoState {};

const ClassInfo Privacy::info(
    "ModalPrivacySettings", &MonoModalAnimated::info, makes<Privacy>(),
    {field("_pushServiceButton", &Privacy::_pushServiceButton), field("_pushServiceTitle", &Privacy::_pushServiceTitle),
     field("_targetedAdsTitle", &Privacy::_targetedAdsTitle), field("_targetedAdsArea", &Privacy::_targetedAdsArea),
     field("_analyticsStateMachine", &Privacy::_analyticsStateMachine),
     field("_notifStateMachine", &Privacy::_notifStateMachine),
     field("_targetedAdsStateMachine", &Privacy::_targetedAdsStateMachine),
     field("_withdrawButton", &Privacy::_withdrawButton), field("_optOutConfirm", &Privacy::_optOutConfirm)},
    {method("tapTOS", &Privacy::tapTOS), method("tapPP", &Privacy::tapPP),
     method("tapOptOutNotifs", &Privacy::tapOptOutNotifs), method("tapTargetedAds", &Privacy::tapTargetedAds),
     method("tapOutZolvane", &Privacy::tapOutZolvane), method("tapOutEngine", &Privacy::tapOutEngine)});

namespace {
bool hasOptedOut(std::string_view column) {
    return Game::Me()->personal()->getInt(column) != 0;
}
// Here, or by the switch in the settings.
bool refusesNotifications() {
    return hasOptedOut("optout_notif") || hasOptedOut("notifs_disabled");
}
bool asksForAds() {
    return Config::HardwarePlatform() != HardwarePlatform::WebGL;
}
}  // namespace

void Privacy::Make() {
    MonoModal::Make<Privacy>({}, "modal_privacy_settings");
}

void Privacy::make() {
    MonoModalAnimated::make();
    HardwarePlatform hardware = Config::HardwarePlatform();
    bool phone = hardware == HardwarePlatform::iOS || hardware == HardwarePlatform::Android;
    for (Object* part : {_pushServiceButton.get(), _pushServiceTitle.get()}) part->setActive(phone);
    for (Object* part : {_targetedAdsArea.get(), _targetedAdsTitle.get()}) part->setActive(asksForAds());
    showChoices();
    _withdrawButton->setActive(Game::Me()->personal()->getInt("tos_accepted") >= 1);
    restWhileAsked(*_withdrawButton->get<Button>(), "TermsOptOut");
    Game::Me()->personal()->onUpdate.add(this, [this](TabulonRow*) { showChoices(); });
}

// Again when the record changes: what he chose before he left and came back may be answered only now.
void Privacy::showChoices() {
    if (!_analyticsStateMachine->state<StateLoading>()) showAnalytics();
    if (!_notifStateMachine->state<StateLoading>()) showNotifications();
    if (asksForAds() && !_targetedAdsStateMachine->state<StateLoading>()) showTargetedAds();
}

void Privacy::showAnalytics() {
    hasOptedOut("analytics_opted_out") ? (void)_analyticsStateMachine->toState<StateOptedOut>()
                                       : (void)_analyticsStateMachine->toState<StateOptOut>();
}

void Privacy::showNotifications() {
    refusesNotifications() ? (void)_notifStateMachine->toState<StateOptOut>()
                           : (void)_notifStateMachine->toState<StateOptedOut>();
}

void Privacy::showTargetedAds() {
    Helpers::AdvertisingDisabled() ? (void)_targetedAdsStateMachine->toState<StateOptedOut>()
                                   : (void)_targetedAdsStateMachine->toState<StateOptOut>();
}

// Choosing. A row waits until the server has answered, and then shows what it has stored.

void Privacy::tapOutEngine() {
    if (_analyticsStateMachine->state<StateLoading>()) return;
    bool optOut = _analyticsStateMachine->state<StateOptOut>() != nullptr;
    _analyticsStateMachine->toState<StateLoading>();
    DataPrivacy::OptOut(optOut, whileAlive(this, [this](const ServerRequest&) { showAnalytics(); }));
}

void Privacy::tapOptOutNotifs() {
    if (_notifStateMachine->state<StateLoading>()) return;
    _notifStateMachine->toState<StateLoading>();
    bool allow = refusesNotifications();
    NotificationWrapper::UserDidProvideConsent(allow);
    if (allow) NotificationWrapper::LeadToWhatForbids();
    auto answered = whileAlive(this, [this] { showNotifications(); });
    ServerBase::NotifOptStatus(allow ? 0 : 1, [allow, answered](const ServerRequest& reply) mutable {
        using Permission = NotificationWrapper::Permission;
        if (!reply.wasSuccessful()) return answered();
        // The service that sends them does not ask for consent.
        NotificationWrapper::SetUserPushNotificationState(allow ? Permission::Authorized : Permission::Denied,
                                                          answered);
    });
}

void Privacy::tapTargetedAds() {
    if (_targetedAdsStateMachine->state<StateLoading>()) return;
    bool optOut = _targetedAdsStateMachine->state<StateOptOut>() != nullptr;
    _targetedAdsStateMachine->toState<StateLoading>();
    auto answered = whileAlive(this, [this] { showTargetedAds(); });
    ServerBase::VideoAdsPermission(optOut, [answered](const ServerRequest&) mutable {
        AdPlayer::SetTargetedAdsConsent(!Helpers::AdvertisingDisabled());  // also when he has left meanwhile
        answered();
    });
}

// The terms

void Privacy::tapTOS() {
    Helpers::OpenUrl(Helpers::settingString(Constants::Settings::TermsAddress));
}

void Privacy::tapPP() {
    Helpers::OpenUrl(DataPrivacy::PrivacyURL());
}

void Privacy::tapOutZolvane() {
    ModalConfirm1::MakeParting(_optOutConfirm, withdrawFromTerms);
}

void Privacy::withdrawFromTerms() {
    ServerBase::TermsOptOut([](const ServerRequest& reply) {
        if (!reply.wasSuccessful()) return explainRefusal(reply);
        NotificationWrapper::UserDidProvideConsent(false);
        Game::loadContext("contextWelcome");
    });
}

Text DataPrivacy::PrivacyURL() {
    return Helpers::settingString("pp_url", Helpers::settingString(Constants::Settings::PrivacyAddress));
}

void DataPrivacy::OptOut(bool optedOut, std::function<void(const ServerRequest&)> callback) {
    AnalyticsManager::setAnalyticsOptOut(optedOut);
    ServerBase::AnalyticsPermission(optedOut, [callback](const ServerRequest& reply) {
        AnalyticsManager::setAnalyticsOptOut(hasOptedOut("analytics_opted_out"));
        callback(reply);
    });
}

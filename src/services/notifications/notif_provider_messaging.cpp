#include "base/life/callback.hpp"
#include "base/time/clock.hpp"
#include "base/value/contents.hpp"
#include "common/game/deferred.hpp"
#include "common/game/session.hpp"
#include "common/settings/config.hpp"
#include "data/live/authority_server.hpp"
#include "data/user/user.hpp"
#include "engine/services/people/messaging.hpp"
#include "engine/services/people/push.hpp"
#include "framework/links/run_parameters.hpp"
#include "net/commands/server_command.hpp"
#include "services/accounts/key_tracker.hpp"
#include "services/notifications/messaging_notification_receiver.hpp"
#include "services/notifications/notification_provider.hpp"

namespace {
// Brings the notifications of the messaging service, and tells that service who plays and what he has agreed to.
class NotifProviderMessaging : public NotificationProvider {
    REGISTERED_CLASS

    void initialize(Action completion) override {
        _initTime = Clock::current().realTime();
        auto& receiver = MessagingNotificationReceiver::Make();
        receiver.onPushNotifReceived.add(this, &NotifProviderMessaging::pushNotificationReceivedCallback);
        receiver.onPushNotifOpened.add(this, &NotifProviderMessaging::pushNotificationOpenedCallback);
        receiver.inAppMessageButtonCallback.add(this, &NotifProviderMessaging::inAppMessageButtonCallback);
        receiver.inAppMessageDismissedCallback.add(this, [](const Value&) { RunParameters::CheckForDeepLink(); });
        receiver.onPushToken.add(this, [this](const Value& given) { gotIds(given["token"].text()); });
        receiver.setMonitoringMode(MessagingNotificationReceiver::MonitoringMode::Dispatch);
        disableUntilLaterIAM();
        NotificationProvider::initialize(std::move(completion));
        ServerBase::OnAfterGetMe->add(this, changeUser);
    }

    void setupProvider(Action completion) override {
        changeUser();
        NotificationProvider::setupProvider([this, completion] {
            updateMessagingPushNotificationState(getUserPermissionState());
            completion();
        });
    }

    static void changeUser() {
        if (Game::Me()) MessagingService::setUser(Game::Me()->id());
    }

    void gotIds(const Text& pushToken) {
        constexpr double secondsToSignIn = 10;
        invokeRegister(pushToken, "");
        if (!sendKeysIfSignedIn()) Game::DelayedCallback(sendKeysIfSignedIn, secondsToSignIn);
    }
    static bool sendKeysIfSignedIn() {
        bool signedIn = !TabulonAuthorityServer::Singleton().userId().empty();
        if (signedIn) PublishingEngineKeyTracker::send();
        return signedIn;
    }

    void pushNotificationReceivedCallback(const Value& message) {
        notificationReceived(MessagingNotificationReceiver::payloadOf(message));
        MessagingService::refreshCards(true);
    }
    void pushNotificationOpenedCallback(const Value& message) {
        notificationOpened(MessagingNotificationReceiver::payloadOf(message));
        MessagingService::refreshCards(true);
    }
    void inAppMessageButtonCallback(const Value& message) {
        notificationOpened({mapIn(message["extras"]).copy(), "in app button"});
    }

    // Only iOS tells what the player has answered.
    void promptForPushNotificationsWithUserResponse(Response response) override {
        auto answered = whileAlive(this, [this, response](bool granted) {
            checkDidRegister(granted);
            if (response) response(granted);
        });
        if (Config::HardwarePlatform() == HardwarePlatform::iOS)
            return PushService::askLeave(
                [answered](const Value& answer) mutable { answered(answer["allowed"].flag()); });
        PushService::askLeave({});
        answered(true);
    }
    void checkDidRegister(bool granted) {
        _nativePermission = granted ? NotificationPermission::Authorized : NotificationPermission::Denied;
        if (granted) changeUser();
    }

    void userDidProvideConsent(bool) override {}  // this service does not ask for it

    void setUserPushNotificationState(NotificationPermission permission, Action completion) override {
        NotificationProvider::setUserPushNotificationState(permission, [this, completion] {
            updateMessagingPushNotificationState(getUserPermissionState());  // as the server has stored it
            completion();
        });
    }
    static void updateMessagingPushNotificationState(NotificationPermission permission) {
        if (permission == NotificationPermission::NotDetermined) return;
        MessagingService::subscribe("push",
                                    permission == NotificationPermission::Authorized ? "optedIn" : "unsubscribed");
    }

    void enableInAppMessages() override { MessagingService::showMessages("now"); }
    void disableUntilLaterIAM() override { MessagingService::showMessages("later"); }
    void enableAndDiscardAfterTriggerIAM() override { MessagingService::showMessages("never"); }
    void displayNextInAppMessage() override { MessagingService::showNextMessage(); }

    void setUserEmail(const Text& address) override {
        MessagingService::setEmail(address);
        MessagingService::subscribe("email", "subscribed");
    }
    void setUserEmailToOptIn() override { MessagingService::subscribe("email", "optedIn"); }
};
const ClassInfo NotifProviderMessaging::info("NotifProviderMessaging", &NotificationProvider::info,
                                             makes<NotifProviderMessaging>());
}  // namespace

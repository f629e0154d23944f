/*
 * Hooks notifications into the start-up. The wiring makes the receiver and sends opened and
 * received payloads on to RunParameters; the Notifications step runs the wrapper's Initialize, and
 * the NotifConsent step tells the provider whether the player agrees.
 */
#include "common/game/session.hpp"
#include "data/user/user.hpp"
#include "framework/links/notification_link.hpp"
#include "framework/links/run_parameters.hpp"
#include "framework/root/start_up.hpp"
#include "services/accounts/publishing_engine.hpp"
#include "services/notifications/messaging_notification_receiver.hpp"
#include "services/notifications/notification_wrapper.hpp"

namespace {
class NotificationAnswers : public NotificationLink {
    // Empty both without a launch notification and when it carried no data.
    Map launchData() override {
        const NotificationPayload* launch = NotificationWrapper::LaunchNotification();
        return launch ? launch->data.value_or(Map()) : Map();
    }
};
const StartUp::Link<NotificationLink, NotificationAnswers> notificationAnswers;

void listenForNotifications() {
    // The listeners are added on every platform, the receiver only where a provider can exist.
    if (NotificationWrapper::PlatformHasProvider()) MessagingNotificationReceiver::Make();
    NotificationWrapper::OnNotificationOpened->add(
        [](const NotificationPayload& payload) { RunParameters::NotifOpened(payload.data.value_or(Map())); });
    NotificationWrapper::OnNotificationReceived->add(
        [](const NotificationPayload& payload) { RunParameters::NotifRecieved(payload.data.value_or(Map())); });
}

void passOnConsent() {
    TabulonRowPtr personal = Game::Me()->personal();
    // Consent needs tos_accepted of at least 1 and no opt-out; a missing personal row counts as
    // no.
    NotificationWrapper::UserDidProvideConsent(personal && personal->getInt("tos_accepted") >= 1 &&
                                               personal->getInt("optout_notif") == 0);
}

void notifConsent() {
    passOnConsent();
    // The answer belongs to the player's row, so it is told again when the player changes.
    PublishingEngine::OnOtherPlayer->add(passOnConsent);
}

const StartUp::Wiring notificationWiring(listenForNotifications);
const StartUp::Step notificationSteps[] = {
    {StartUp::Operation::Notifications, StartUp::askOutside(NotificationWrapper::Initialize)},
    {StartUp::Operation::NotifConsent, notifConsent},
};
}  // namespace

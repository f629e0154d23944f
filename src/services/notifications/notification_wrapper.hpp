#pragma once

#include "base/life/world.hpp"
#include "services/notifications/notification_provider.hpp"

// All that the game has to do with notifications, messages inside the game, content cards and e-mail. It passes it on
// to the provider that the setting "notification_provider" names. Only phones and tablets have one: elsewhere nothing
// is determined, nothing happens, and whoever waits is called at once.
namespace NotificationWrapper {
using Permission = NotificationProvider::NotificationPermission;

void Initialize(Action completion);  // by the start-up
bool Initialized();
bool PlatformHasProvider();

// Whether the player wants notifications, whether the device lets them through, and both together.
Permission GetUserPermissionState();
Permission GetNativeNotificationPermissionState();
Permission GetUnifiedUserPermissionState();
// The device asks the player. `response` comes when the server has his answer.
void PromptForPushNotificationsWithUserResponse(NotificationProvider::Response response);
void SetUserPushNotificationState(Permission permission, Action completion = {});  // the server hears of it anywhere
void UserDidProvideConsent(bool consent);
void OpenAndroidNotificationSettings();
void LeadToWhatForbids();  // for who wants them: an Android phone's own settings, when it keeps them from him
void OpenIOSNotificationSettings();
// Of the device's settings, for this player: 1 or 0 once he has answered; 1 once he has accepted the game's own offer.
std::string PreferenceKey();
std::string AcceptedOfferKey();

// Messages inside the game are shown as they come, held back, or dropped.
void EnableInAppMessages();
void DisableUntilLaterIAM();
void EnableAndDiscardAfterTriggerIAM();
void DisplayNextInAppMessage();
void EnableContentCards();
void DisableContentCards();

void SetUserEmail(const Text& address);
void SetUserEmailToOptIn();

inline const PerWorld<Event<const NotificationPayload&>> OnNotificationOpened, OnNotificationReceived;
const NotificationPayload* LaunchNotification();  // or link, by which the game was opened; or none
int32_t LaunchNotifType();
Text PlayerId();
Text PushToken();  // empty until the device has given one

// For providers.
void NotificationOpened(const NotificationPayload& payload);
void NotificationReceived(const NotificationPayload& payload);
void SetLaunchNotif(const NotificationPayload& payload, int32_t type);
void RegisterForNotifications(const Text& playerId, const Text& pushToken);
}  // namespace NotificationWrapper

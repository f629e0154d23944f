/*
 * Passes the game's notification calls on to a single provider object and keeps what providers
 * report back. Initialize looks the provider's class up by name, makes it and lets it start;
 * provider() gives null until then. Without a provider the state getters answer NotDetermined and
 * the messaging, card and e-mail calls do nothing, though a change of the player's wish still goes
 * to the server. Providers call the functions at the end, which store the launch payload and the
 * ids in the per-world state or raise the two events.
 */
#include "services/notifications/notification_wrapper.hpp"

#include "base/life/callback.hpp"
#include "common/game/session.hpp"
#include "common/settings/config.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "engine/files/settings.hpp"
#include "engine/run/app_events.hpp"
#include "engine/services/device/device.hpp"
#include "engine/services/insight/crashes.hpp"
#include "engine/services/people/push.hpp"
#include "framework/links/run_parameters.hpp"
#include "net/commands/account/consent.hpp"

namespace NotificationWrapper {
namespace {
struct Notifications {
    bool initialized = false;
    std::unique_ptr<NotificationProvider> provider;
    std::optional<NotificationPayload> launch;
    // 0 both when nothing is kept and when a link opened the game, so ask LaunchNotification()
    // first to tell the two apart.
    int32_t launchType = 0;
    Text playerId, pushToken;
};
PerWorld<Notifications> notifications;

NotificationProvider* provider() {
    return notifications->provider.get();
}

// Runs before the provider is made, so a launch notification that a provider sets later replaces
// the link.
void keepLaunchLink() {
    Text link = DeviceService::launchAddress().text();
    if (link.empty()) return;
    CrashService::setKey("absolute_url", link);
    SetLaunchNotif({RunParameters::parseDeepLink(link), link}, 0);
}

// Before there is a player the key is the bare ending, such as "_notifs"; for one whose id reads
// 123 it is "123_notifs".
std::string playersKey(const char* end) {
    return (Game::Me() ? Game::Me()->id().string() : "") + end;
}
std::string refusedKey() {
    return playersKey("_refused_notifs");
}

// The device asks only once. Whoever has refused can change his mind in its settings alone, and then means this game.
void followDeviceSettings() {
    TabulonRowPtr personal = Game::Me() ? Game::Me()->personal() : nullptr;
    if (Settings::current().integer(refusedKey()) != 1 || !PushService::allowed()) return;
    // Cleared before the opt-out is looked at, so each refusal is followed up once, and a player
    // who has opted out in the game stays out.
    Settings::current().set(refusedKey(), false);
    if (personal && personal->getInt("optout_notif") == 0) SetUserPushNotificationState(Permission::Authorized);
}
}  // namespace

void Initialize(Action completion) {
    completion = once(std::move(completion));
    // The flag is set even where no provider can exist, so Initialized() tells that this has been
    // called, not that notifications work. A second call completes at once, even while the first
    // provider is still starting.
    if (std::exchange(notifications->initialized, true) || !PlatformHasProvider()) return completion();
    keepLaunchLink();
    Text name = Helpers::settingString("notification_provider", "NotifProviderMessaging");
    const ClassInfo* kind = ClassInfo::find(name);
    // The setting may name any class, but the cast below is valid only for one derived from
    // NotificationProvider. On failure the completion still runs, so that the caller can go on.
    if (!kind || !kind->is(NotificationProvider::info) || !kind->canMake()) {
        Log::error("Notifications NOT initialized because the provider " + name.string() + " was not found");
        return completion();
    }
    notifications->provider.reset(static_cast<NotificationProvider*>(kind->make()));
    provider()->initialize([completion] {
        // Catches a permission given in the device's settings while the game was not running; the
        // listener below does the same for each return from a pause.
        followDeviceSettings();
        completion();
    });
    AppEvents::current().onPause.add([](bool paused) {
        if (!paused) followDeviceSettings();
    });
}

bool Initialized() {
    return notifications->initialized;
}

bool PlatformHasProvider() {
    return Config::HardwarePlatform() == HardwarePlatform::Android ||
           Config::HardwarePlatform() == HardwarePlatform::iOS;
}

Permission GetUserPermissionState() {
    return provider() ? provider()->getUserPermissionState() : Permission::NotDetermined;
}

Permission GetNativeNotificationPermissionState() {
    if (!provider()) return Permission::NotDetermined;
    // On Android the answer comes from PushService instead of the provider and is never
    // NotDetermined: anything but allowed counts as Denied.
    if (Config::HardwarePlatform() != HardwarePlatform::Android) return provider()->getNativePermissionState();
    return PushService::allowed() ? Permission::Authorized : Permission::Denied;
}

Permission GetUnifiedUserPermissionState() {
    // The device's refusal wins over the player's wish; a device still at NotDetermined leaves the
    // wish as it is.
    return GetNativeNotificationPermissionState() == Permission::Denied ? Permission::Denied : GetUserPermissionState();
}

void PromptForPushNotificationsWithUserResponse(NotificationProvider::Response response) {
    response = once(std::move(response));
    if (!provider()) return response(false);
    ServerBase::IOSNotifViewed();
    provider()->promptForPushNotificationsWithUserResponse([response](bool allowed) {
        // Kept before the state is sent on, for followDeviceSettings: 1 after a refusal, 0 after a
        // yes. `response` waits until the state has been dealt with.
        Settings::current().set(refusedKey(), !allowed);
        SetUserPushNotificationState(allowed ? Permission::Authorized : Permission::Denied,
                                     [response, allowed] { response(allowed); });
    });
}

void SetUserPushNotificationState(Permission permission, Action completion) {
    completion = once(std::move(completion));
    if (provider()) return provider()->setUserPushNotificationState(permission, completion);
    // Anything but Authorized is sent as off. The reply is not looked at, so the completion says
    // nothing about success.
    ServerBase::NotifToggle(permission == Permission::Authorized, [completion](const ServerRequest&) { completion(); });
}

void UserDidProvideConsent(bool consent) {
    if (provider()) provider()->userDidProvideConsent(consent);
}

void OpenAndroidNotificationSettings() {
    if (Config::HardwarePlatform() == HardwarePlatform::Android) DeviceService::openSettings();
}
// The state can be Denied on iOS too, but the call then does nothing there.
void LeadToWhatForbids() {
    if (GetNativeNotificationPermissionState() == Permission::Denied) OpenAndroidNotificationSettings();
}
void OpenIOSNotificationSettings() {
    if (Config::HardwarePlatform() == HardwarePlatform::iOS) DeviceService::openSettings();
}

std::string PreferenceKey() {
    return playersKey("_notifs");
}
std::string AcceptedOfferKey() {
    return playersKey("_accepted_notifs");
}

void EnableInAppMessages() {
    if (provider()) provider()->enableInAppMessages();
}
void DisableUntilLaterIAM() {
    if (provider()) provider()->disableUntilLaterIAM();
}
void EnableAndDiscardAfterTriggerIAM() {
    if (provider()) provider()->enableAndDiscardAfterTriggerIAM();
}
void DisplayNextInAppMessage() {
    if (provider()) provider()->displayNextInAppMessage();
}
void EnableContentCards() {
    if (provider()) provider()->enableContentCards();
}
void DisableContentCards() {
    if (provider()) provider()->disableContentCards();
}
void SetUserEmail(const Text& address) {
    if (provider()) provider()->setUserEmail(address);
}
void SetUserEmailToOptIn() {
    if (provider()) provider()->setUserEmailToOptIn();
}

// Points into the kept payload, so a later SetLaunchNotif changes what the caller sees through it.
const NotificationPayload* LaunchNotification() {
    return notifications->launch ? &*notifications->launch : nullptr;
}
int32_t LaunchNotifType() {
    return notifications->launchType;
}
Text PlayerId() {
    return notifications->playerId;
}
Text PushToken() {
    return notifications->pushToken;
}

void NotificationOpened(const NotificationPayload& payload) {
    (*OnNotificationOpened)(payload);
}
void NotificationReceived(const NotificationPayload& payload) {
    (*OnNotificationReceived)(payload);
}
// Payload and type are replaced together, and the last call wins.
void SetLaunchNotif(const NotificationPayload& payload, int32_t type) {
    notifications->launch = payload;
    notifications->launchType = type;
}
void RegisterForNotifications(const Text& playerId, const Text& pushToken) {
    notifications->playerId = playerId;
    notifications->pushToken = pushToken;
}
}  // namespace NotificationWrapper

#include "services/notifications/notification_provider.hpp"

#include "base/life/callback.hpp"
#include "base/time/clock.hpp"
#include "base/value/convert.hpp"
#include "common/game/session.hpp"
#include "common/platform/device.hpp"
#include "common/settings/config.hpp"
#include "common/settings/logging.hpp"
#include "data/user/user.hpp"
#include "engine/files/settings.hpp"
#include "net/commands/account/consent.hpp"
#include "services/accounts/publishing_engine.hpp"
#include "services/notifications/notification_wrapper.hpp"

const ClassInfo NotificationProvider::info("NotificationProvider", nullptr, nullptr);

namespace {
TabulonRowPtr rowWithTheAnswer() {
    return Game::Me() ? Game::Me()->personal() : nullptr;
}

void logLaunchData(const std::optional<Map>& data) {
    if (!data) return Helpers::Log("Launch notif additional data is null");
    Helpers::Log("Launch notif additional data:");
    for (auto& [key, value] : *data) Helpers::Log(key.string() + " : " + Convert::text(value).string());
}
}  // namespace

void NotificationProvider::initialize(Action completion) {
    _permission = _nativePermission = NotificationPermission::NotDetermined;
    setupProvider(std::move(completion));
}

void NotificationProvider::setupProvider(Action completion) {
    if (std::exchange(_initialized, true)) return completion();
    _initTime = Clock::current().realTime();
    _permission = getUserNotificationPermission();
    PublishingEngine::OnOtherPlayer->add(this, [this] { _permission = getUserNotificationPermission(); });
    if (!Helpers::PlatformSupportsPushPrompt()) {
        _nativePermission = NotificationPermission::Authorized;
    } else if (_permission != NotificationPermission::Authorized) {
        _nativePermission = _permission;
    } else if (Config::HardwarePlatform() == HardwarePlatform::iOS) {
        return promptForPushNotificationsWithUserResponse([completion](bool) { completion(); });
    } else {
        promptForPushNotificationsWithUserResponse({});
    }
    completion();
}

bool NotificationProvider::hasRespondedToLocalNotifPrompt() {
    TabulonRowPtr personal = rowWithTheAnswer();
    return !Helpers::PlatformSupportsPushPrompt() || (personal && personal->nativeData().has("notifs_disabled"));
}

NotificationProvider::NotificationPermission NotificationProvider::getUserNotificationPermission() {
    if (!hasRespondedToLocalNotifPrompt()) return NotificationPermission::NotDetermined;
    TabulonRowPtr personal = rowWithTheAnswer();
    bool off = personal && personal->getBool("notifs_disabled");
    return off ? NotificationPermission::Denied : NotificationPermission::Authorized;
}

void NotificationProvider::setUserPushNotificationState(NotificationPermission permission, Action completion) {
    if (permission == NotificationPermission::NotDetermined) {
        Helpers::LogError("Cannot directly set an in game user's account to undetermined.");
        return completion();
    }
    bool enabled = permission == NotificationPermission::Authorized;
    Settings::current().set(NotificationWrapper::PreferenceKey(), enabled);
    ServerBase::NotifToggle(enabled, whileAlive(this, [this, completion](const ServerRequest&) {
                                _permission = getUserNotificationPermission();
                                completion();
                            }));
}

void NotificationProvider::notificationOpened(const NotificationPayload& payload) {
    constexpr double launchSeconds = 3;
    if (!NotificationWrapper::LaunchNotification() && Clock::current().realTime() - _initTime <= launchSeconds) {
        Helpers::Log("Is launch notification");
        logLaunchData(payload.data);
        Value type = payload.data ? (*payload.data)["notifType"] : Value();
        NotificationWrapper::SetLaunchNotif(payload, Convert::integer32(type).value_or(0));
    } else {
        Helpers::Log("Is NOT launch notification");
    }
    NotificationWrapper::NotificationOpened(payload);
}

void NotificationProvider::notificationReceived(const NotificationPayload& payload) {
    NotificationWrapper::NotificationReceived(payload);
}

void NotificationProvider::invokeRegister(const Text& pushToken, const Text& playerId) {
    NotificationWrapper::RegisterForNotifications(playerId, pushToken);
}

#pragma once

#include <optional>

#include "base/life/event.hpp"
#include "base/registry/class_info.hpp"

// What a notification brings: its own fields with those of its link, and what it was made from.
struct NotificationPayload {
    std::optional<Map> data;
    Text rawURL;
};

// Base of the services that bring notifications, found by their class's name. It knows what the player has answered,
// which his personal row keeps, and what the device has; and which notification has opened the game. Only the
// NotificationWrapper talks to one.
class NotificationProvider : public Tracked {
    REGISTERED_CLASS
public:
    enum class NotificationPermission { NotDetermined, Denied, Authorized };
    using Response = std::function<void(bool allowed)>;

    virtual void initialize(Action completion);
    virtual NotificationPermission getPermissionState() const { return _permission; }
    virtual NotificationPermission getUserPermissionState() const { return _permission; }
    virtual NotificationPermission getNativePermissionState() const { return _nativePermission; }

    virtual void promptForPushNotificationsWithUserResponse(Response response) = 0;  // which may be none
    virtual void userDidProvideConsent(bool consent) = 0;
    virtual void setUserPushNotificationState(NotificationPermission permission, Action completion);

    virtual void enableInAppMessages() {}
    virtual void disableUntilLaterIAM() {}
    virtual void enableAndDiscardAfterTriggerIAM() {}
    virtual void displayNextInAppMessage() {}
    virtual void enableContentCards() {}
    virtual void disableContentCards() {}
    virtual void setUserEmail(const Text& /*address*/) {}
    virtual void setUserEmailToOptIn() {}

    static NotificationPermission getUserNotificationPermission();
    static bool hasRespondedToLocalNotifPrompt();  // always, where the device does not ask

protected:
    virtual void setupProvider(Action completion);
    virtual void notificationOpened(const NotificationPayload& payload);
    virtual void notificationReceived(const NotificationPayload& payload);
    void invokeRegister(const Text& pushToken, const Text& playerId);

    NotificationPermission _permission = NotificationPermission::NotDetermined;
    NotificationPermission _nativePermission = NotificationPermission::NotDetermined;
    double _initTime = 0;  // real seconds

private:
    bool _initialized = false;
};

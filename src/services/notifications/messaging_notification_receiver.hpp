#pragma once

#include <vector>

#include "engine/scene/component.hpp"
#include "services/notifications/notification_provider.hpp"

// Hears all that the messaging service says unasked, from the first moment of the game, and keeps it for the provider,
// which is made much later. What an opened notification brings does not wait for that: the start may be held up, and
// the game closed. There is one, which outlives screens.
class MessagingNotificationReceiver : public Component {
    REGISTERED_CLASS
public:
    enum class MonitoringMode { Archive, Dispatch };
    using Messages = Event<const Value&>;

    static MessagingNotificationReceiver* Instance();  // or none
    static MessagingNotificationReceiver& Make();      // unless it is there

    // The message's own fields win over those of its link.
    static NotificationPayload payloadOf(const Value& message);

    // Changing to Dispatch tells once more of all that was archived.
    void setMonitoringMode(MonitoringMode mode);
    MonitoringMode monitoringMode() const { return _monitoringMode; }

    Messages onPushNotifOpened, onPushNotifReceived, onContentCardReceived, OnInAppMessageReceived,
        onProvisionalPushUpdated, onPushToken;
    Messages inAppMessageButtonCallback, inAppMessageDismissedCallback;  // these two are never archived

private:
    struct Queue {
        Messages& event;
        std::vector<Value> messages = {};
    };
    void onCreated() override;
    void receive(Queue& queue, const Value& message);
    void opened(const Value& message);

    MonitoringMode _monitoringMode = MonitoringMode::Archive;
    Queue _pushNotifOpenedQueue{onPushNotifOpened}, _pushNotifRecievedQueue{onPushNotifReceived},
        _contentCardQueue{onContentCardReceived}, _inAppMessageQueue{OnInAppMessageReceived},
        _provisionalPushQueue{onProvisionalPushUpdated}, _pushTokenQueue{onPushToken};
};

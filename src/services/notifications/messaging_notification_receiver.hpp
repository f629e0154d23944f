#pragma once

#include <vector>

#include "engine/scene/component.hpp"

// Hears all that the messaging service says unasked, from the first moment of the game, and keeps it for the provider,
// which is made much later. There is one, which outlives screens.
class MessagingNotificationReceiver : public Component {
    REGISTERED_CLASS
public:
    enum class MonitoringMode { Archive, Dispatch };
    using Messages = Event<const Value&>;

    static MessagingNotificationReceiver* Instance();  // or none
    static MessagingNotificationReceiver& Make();      // unless it is there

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

    MonitoringMode _monitoringMode = MonitoringMode::Archive;
    Queue _pushNotifOpenedQueue{onPushNotifOpened}, _pushNotifRecievedQueue{onPushNotifReceived},
        _contentCardQueue{onContentCardReceived}, _inAppMessageQueue{OnInAppMessageReceived},
        _provisionalPushQueue{onProvisionalPushUpdated}, _pushTokenQueue{onPushToken};
};

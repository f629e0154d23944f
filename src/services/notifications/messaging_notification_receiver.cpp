#include "services/notifications/messaging_notification_receiver.hpp"

#include "base/life/world.hpp"
#include "base/text/strings.hpp"
#include "base/value/contents.hpp"
#include "base/value/json.hpp"
#include "common/settings/config.hpp"
#include "engine/scene/object.hpp"
#include "engine/services/people/messaging.hpp"
#include "engine/services/people/push.hpp"
#include "framework/links/run_parameters.hpp"

const ClassInfo MessagingNotificationReceiver::info("MessagingNotificationReceiver", &Component::info,
                                                    makes<MessagingNotificationReceiver>());

namespace {
PerWorld<Ref<MessagingNotificationReceiver>> theReceiver;
}  // namespace

MessagingNotificationReceiver* MessagingNotificationReceiver::Instance() {
    return theReceiver->get();
}

MessagingNotificationReceiver& MessagingNotificationReceiver::Make() {
    return Instance() ? *Instance() : Object::make(info.name()).add<MessagingNotificationReceiver>();
}

void MessagingNotificationReceiver::onCreated() {
    if (Instance()) return destroy();
    *theReceiver = this;
    object().survive();

    auto route = [this](Messages& from, Queue& to) {
        from.add(this, [this, &to](const Value& message) { receive(to, message); });
    };
    route(MessagingService::onCards(), _contentCardQueue);
    route(PushService::onReceived(), _pushNotifRecievedQueue);
    PushService::onOpened().add(this, &MessagingNotificationReceiver::opened);
    route(PushService::onLeaveChanged(), _provisionalPushQueue);
    route(PushService::onToken(), _pushTokenQueue);
    route(MessagingService::onMessage(), _inAppMessageQueue);
    MessagingService::onMessageButton().add(this,
                                            [this](const Value& message) { inAppMessageButtonCallback(message); });
    MessagingService::onMessageDismissed().add(
        this, [this](const Value& message) { inAppMessageDismissedCallback(message); });
    if (Value launch = PushService::launch(); !launch.none()) opened(launch);
}

void MessagingNotificationReceiver::opened(const Value& message) {
    if (_monitoringMode == MonitoringMode::Archive) RunParameters::Keep(*payloadOf(message).data);
    receive(_pushNotifOpenedQueue, message);
}

NotificationPayload MessagingNotificationReceiver::payloadOf(const Value& message) {
    Map data = mapIn(message["data"]).copy();
    bool android = Config::HardwarePlatform() == HardwarePlatform::Android;
    std::string link(android ? data["uri"].text() : Strings::trim(data["ab_uri"].text(), "\""));
    if (!link.empty())
        for (auto& [key, value] : RunParameters::parseDeepLink(link))
            if (!data.has(key)) data.set(key, value);
    return {data, Json::write(message)};
}

void MessagingNotificationReceiver::receive(Queue& queue, const Value& message) {
    if (_monitoringMode == MonitoringMode::Archive) queue.messages.push_back(message);
    queue.event(message);
}

void MessagingNotificationReceiver::setMonitoringMode(MonitoringMode mode) {
    _monitoringMode = mode;
    if (mode != MonitoringMode::Dispatch) return;
    for (Queue* queue : {&_pushNotifOpenedQueue, &_pushNotifRecievedQueue, &_contentCardQueue, &_inAppMessageQueue,
                         &_provisionalPushQueue, &_pushTokenQueue})
        for (const Value& message : std::exchange(queue->messages, {})) queue->event(message);
}

#include "net/commands/account/consent.hpp"

void ServerBase::NotifSchedule(int32_t notifTypeId, int32_t sendTime, const std::optional<Map>& notifParams,
                               Callback callback) {
    Map data = parameters({{"notifTypeId", notifTypeId}, {"sendTime", sendTime}});
    if (notifParams) data.set("params", toParameter(*notifParams));
    send(Way::AtOnce, "NotifSchedule", data, std::move(callback));
}

void ServerBase::IOSNotifBonus(Callback onAfterProcess, Callback onBeforeProcess) {
    syncRequest("IOSNotifBonus", {}, std::move(onAfterProcess), std::move(onBeforeProcess));
}

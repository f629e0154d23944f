#include "display/connection/heartbeat.hpp"

#include "base/life/callback.hpp"
#include "common/settings/settings.hpp"
#include "framework/core/ticking_timer.hpp"
#include "net/commands/connection.hpp"
#include "net/pipeline/server_request.hpp"
#include "net/pipeline/server_time.hpp"

const ClassInfo Heartbeat::info("Heartbeat", &Component::info, makes<Heartbeat>(),
                                {field("_syncCB", &Heartbeat::_syncCB)});

namespace {
constexpr int intervalSetting = 59, idleSetting = 129;
}

void Heartbeat::onStarted() {
    int interval = Helpers::settingInt(intervalSetting);
    if (interval >= 1) TickingTimer(this, interval, [this] { tick(); });
}

void Heartbeat::tick() {
    if (ServerRequest::IsAsked("Heartbeat")) return;  // without a connection they would only pile up
    if (ServerTime::Now() - ServerBase::LastRequest() <= Helpers::settingInt(idleSetting)) return;
    auto follow = whileAlive(this, [this] { call(_syncCB); });
    Server::Heartbeat([follow](const ServerRequest&) mutable { follow(); });
}

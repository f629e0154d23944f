#include "net/commands/account/session.hpp"

#include <chrono>

#include "base/text/strings.hpp"
#include "base/time/clock.hpp"
#include "common/base/conversions.hpp"
#include "common/game/session.hpp"
#include "common/localization/localizations.hpp"
#include "common/settings/config.hpp"
#include "data/device/tabulon_write.hpp"
#include "data/user/user.hpp"
#include "engine/net/http.hpp"
#include "engine/platform/profile.hpp"
#include "net/commands/command_link.hpp"

namespace {
// "12/26/2026 09:30:00"
std::string universalTime() {
    using namespace std::chrono;
    sys_seconds now{seconds(static_cast<int64_t>(Clock::current().utc()))};
    sys_days day = floor<days>(now);
    year_month_day date(day);
    hh_mm_ss time(now - day);
    char text[32];
    std::snprintf(text, sizeof text, "%02u/%02u/%04d %02d:%02d:%02d", unsigned(date.month()), unsigned(date.day()),
                  int(date.year()), int(time.hours().count()), int(time.minutes().count()),
                  int(time.seconds().count()));
    return text;
}

void nothingSent(const char* method, const ServerBase::Callback& callback) {
    if (callback) callback(*ServerRequest::unsent(method));
}
}  // namespace

void ServerBase::GetMe(Callback callback, bool sendTabulonEvents) {
    auto fetched = [callback = std::move(callback)](const ServerRequest& reply) {
        (*OnRecheckBucketTests)();
        (*OnAfterGetMe)();
        if (callback) callback(reply);
    };
    softSyncRequest("GetMe", {}, fetched, {}, ServerRequest::SendBehaviour::InQueue,
                    ServerRequest::Batchability::DoNotBatch, sendTabulonEvents);
}

void ServerBase::LogSession(float latency, Callback callback) {
    const PlatformProfile& device = PlatformProfile::current();
    send(Way::Batched, "LogSession",
         parameters({{"distro", Config::DistributionPlatform()},
                     {"lang", Localizations2::MyLanguageCode()},
                     {"b", Config::Build},
                     {"latency", latency},
                     {"notif", CommandLink::current().launchNotifType()},
                     {"source", CommandLink::current().launchParameter("source")},
                     {"device", device.model},
                     {"operatingSystem", device.systemText},
                     {"version", Config::FullVersion()},
                     {"country", device.region}}),
         std::move(callback));
}

void ServerBase::LogRunParameters(const Text& parameters, Callback callback) {
    send(Way::AtOnceAlone, "LogRunParameters",
         ::parameters({{"runParameters", parameters}, {"device", Config::DistributionPlatform()}}),
         std::move(callback));
}

void ServerBase::CloudSave(Callback callback) {
    User* player = Game::DeviceMe();
    if (!TabulonWrite::CloudSaveEnabled() || !player) return nothingSent("CloudSave", callback);
    send(Way::Batched, "CloudSave",
         parameters({{"sequence", player->getInt("cloud_save_sequence")},
                     {"blob", Helpers::CompressString(Json::write(player->nativeData()))},
                     {"time", universalTime()}}),
         std::move(callback));
}

void ServerBase::CloudLoad(Callback callback) {
    if (!Http::current().reachable(Config::ApiEndpoint()) || !Game::Me()) return nothingSent("CloudLoad", callback);
    auto loaded = [callback = std::move(callback)](const ServerRequest& reply) {
        Value data = reply.wasSuccessful() ? Json::read(reply["blob"].text()) : Value();
        if (data.ifMap() && Game::Me()) Game::Me()->setNativeData(*data.ifMap());
        if (callback) callback(reply);
    };
    send(Way::Batched, "CloudLoad", parameters({{"sequence", Game::Me()->getInt("cs_seq")}}), loaded);
}

void ServerBase::BucketTestingUpdate(const std::vector<Text>& dirty, Callback callback) {
    syncRequest("BucketTestingUpdate", parameters({{"data", Strings::join(dirty, ",")}}), std::move(callback));
}

void ServerBase::SegmentationsGroupsUpdate(const Text& segmentGroupId, const Text& segmentId) {
    syncRequest("SegmentationsGroupUpdate", parameters({{"segmentId", segmentId}, {"segmentGroupId", segmentGroupId}}));
}

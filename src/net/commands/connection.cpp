#include "net/commands/connection.hpp"

#include "base/codec/bytes.hpp"
#include "base/log/call_stack.hpp"
#include "base/text/strings.hpp"
#include "base/time/clock.hpp"
#include "common/game/session.hpp"
#include "common/settings/config.hpp"
#include "data/user/user.hpp"
#include "engine/platform/profile.hpp"
#include "engine/services/device/device.hpp"
#include "net/commands/command_link.hpp"
#include "net/diagnostics/error_reporting.hpp"
#include "net/pipeline/server_time.hpp"

namespace {
constexpr size_t longestReport = 20480;

// How often the player has started the game.
int32_t session() {
    TabulonRowSet* stats = Game::Me() ? Game::Me()->getRowSet("stats") : nullptr;
    TabulonRowPtr row = stats ? stats->get("sessions") : nullptr;
    return row ? row->getInt("c") : 0;
}

void describe(Map& details) {
    const PlatformProfile& device = PlatformProfile::current();
    Text screen = Game::CurrentContext();
    details.set("distro", toParameter(Config::DistributionPlatform()));
    details.set("platform", nameOf(Config::HardwarePlatform()));
    details.set("context", screen.empty() ? "none" : screen);
    details.set("machines", Bytes::toBase64(Json::write(CommandLink::current().machines())));
    details.set("_battery", DeviceService::batteryLevel().number(-1));
    details.set("_batteryStatus", DeviceService::batteryState());
    details.set("_deviceModel", device.model);
    details.set("_deviceName", device.deviceName);
    details.set("_deviceType", device.deviceType);
    details.set("_operatingSystem", device.systemText);
    details.set("_memory", device.memory);
    details.set("_version", std::to_string(Config::Version) + "." + std::to_string(Config::SubVersion));
    details.set("_build", std::to_string(Config::Build));
    details.set("_appTime", Clock::current().realTime());
    details.set("_localTime", ServerTime::Now());
    details.set("_game", "marigale");
    details.set("_session", session());
    details.set("_systemStackTrace", Strings::join(callStack(), "\n"));
    details.set("logHistory", ErrorReporting::LogHistory());
}
}  // namespace

void ServerBase::TypesGetCachable(const Map& cacheMap, Callback callback) {
    Map hashes;
    for (auto& [table, hash] : cacheMap) hashes.set(table.string() + "_hash", Convert::text(hash));
    send(Way::Batched, "TypesGetCachable", hashes, std::move(callback));
}

void ServerBase::ErrorLog(std::string_view command, int32_t value, const Map& details, Callback callback) {
    Map report = details.copy();
    describe(report);
    std::string text = Json::write(report);
    for (const char* part : {"machines", "logHistory"}) {
        if (text.size() <= longestReport) break;
        report.remove(part);
        text = Json::write(report);
    }
    send(Way::InPassing, "ErrorLog", {{"command", command}, {"value", toParameter(value)}, {"details", text}},
         std::move(callback));
}

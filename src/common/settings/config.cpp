#include "common/settings/config.hpp"

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/registry/enum_info.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/base/texts.hpp"
#include "common/game/session.hpp"
#include "data/live/row.hpp"
#include "data/user/user.hpp"
#include "engine/files/files.hpp"
#include "engine/platform/profile.hpp"

namespace {
struct State {
    std::string server;  // in place of the game's own
    bool batch = true;
    bool developerFileRead = false;
    Map developerFile;
};
PerWorld<State> state;

const EnumNames<Config::Reliability> reliabilityNames("Reliability", {{"Perfect", Config::Reliability::Perfect},
                                                                      {"Slow", Config::Reliability::Slow},
                                                                      {"Spotty", Config::Reliability::Spotty},
                                                                      {"Australia", Config::Reliability::Australia}});

// It becomes part of the host that gets the player's credentials.
bool mayStandInHost(std::string_view text) {
    return std::all_of(text.begin(), text.end(), [](char c) {
        return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '-';
    });
}
}  // namespace

HardwarePlatform hardwareOf(DistributionPlatform store) {
    switch (store) {
        case DistributionPlatform::GooglePlay:
        case DistributionPlatform::AmazonApps:
            return HardwarePlatform::Android;
        case DistributionPlatform::AppleAppStore:
            return HardwarePlatform::iOS;
        case DistributionPlatform::FacebookCanvas:
            return HardwarePlatform::WebGL;
        case DistributionPlatform::Dev:
            break;
    }
    return HardwarePlatform::Editor;
}

std::string_view nameOf(HardwarePlatform hardware) {
    constexpr std::string_view names[] = {"iOS", "Android", "WebGL", "Editor"};
    return names[static_cast<size_t>(hardware)];
}

DistributionPlatform Config::DistributionPlatform() {
    switch (PlatformProfile::current().shop) {
        case PlatformProfile::Shop::Google:
            return ::DistributionPlatform::GooglePlay;
        case PlatformProfile::Shop::Apple:
            return ::DistributionPlatform::AppleAppStore;
        case PlatformProfile::Shop::Amazon:
            return ::DistributionPlatform::AmazonApps;
        case PlatformProfile::Shop::Canvas:
            return ::DistributionPlatform::FacebookCanvas;
        case PlatformProfile::Shop::None:
            break;
    }
    return ::DistributionPlatform::Dev;
}
HardwarePlatform Config::HardwarePlatform() {
    return hardwareOf(DistributionPlatform());
}

std::string Config::BuildNumber() {
    Value manifest = Json::read(Files::resources().read("buildManifest.json").value_or("{}"));
    return manifest["buildNumber"].none() ? "0" : Convert::text(manifest["buildNumber"]).string();
}

std::string Config::FullVersion() {
    return std::to_string(Version) + "." + std::to_string(SubVersion) + "." + std::to_string(Build);
}

std::string Config::ServerAddress() {
    if (!state->server.empty()) return state->server;
    return "https://" + Helpers::UrlPrefix() + std::string(HostName);
}
std::string Config::ApiEndpoint() {
    return ServerAddress() + "/index.php";
}
std::string Config::AuthEndpoint() {
    return ServerAddress() + "/authPE.php";
}
std::string Config::AssetBundleAddress() {
    return ServerAddress() + "/assetBundles/" + std::string(AppPackage) + "/";
}
void Config::useServer(std::string_view address) {
    while (address.ends_with('/')) address.remove_suffix(1);
    state->server = address;
}

bool Config::BatchServerRequests() {
    return state->batch;
}
void Config::setBatchServerRequests(bool together) {
    state->batch = together;
}

std::string Helpers::UrlPrefix() {
    Text environment = UserConfig("forceServer");
    if (!IsStringClean(environment)) {
        User* player = Game::Me();
        TabulonRowPtr personal = player ? player->personal() : nullptr;
        environment = personal ? personal->getString("environment") : Text();
    }
    if (!IsStringClean(environment) || environment == "live") return {};
    if (mayStandInHost(environment)) return environment.string() + "-";
    Log::error("\"" + environment.string() + "\" is no environment");
    return {};
}

Text Helpers::UserConfig(std::string_view key) {
    if (!std::exchange(state->developerFileRead, true)) {
        Value file = Files::readJson(Files::persistent(), "userConfig.json");
        if (file.ifMap())
            state->developerFile = *file.ifMap();
        else if (!file.none())
            Log::error("Invalid userConfig.json file!");
    }
    const Text* value = state->developerFile[key].ifText();
    return value ? *value : Text();
}

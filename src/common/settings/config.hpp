#pragma once

#include <array>
#include <string>
#include <string_view>

#include "base/value/text.hpp"
#include "common/settings/platforms.hpp"

// What is fixed when the game is built or started, before the server's tables say anything. Settings of a single part
// of the game stand in its own headers, in the same namespace.
namespace Config {
inline constexpr int Version = 1, SubVersion = 71, Build = 1;
std::string FullVersion();  // "1.71.1"
std::string BuildNumber();  // from the build service's "buildManifest.json"; "0" without one

// The stores give the last two at the first release. ".example" belongs to nobody.
inline constexpr std::string_view AppName = "Marigale";
inline constexpr std::string_view HostName = "game.marigale.example";
inline constexpr std::string_view UniversalLinkPath = "play.marigale.example";
inline constexpr std::string_view AppPackage = "example.marigale.bingo";
inline constexpr std::string_view AppStoreId = "0000000000";

::DistributionPlatform DistributionPlatform();
::HardwarePlatform HardwarePlatform();

// The game's server, "https://dev-game.marigale.example", with the environment in front of the host; and its pages for
// commands and for signing in.
std::string ServerAddress();
std::string ApiEndpoint();
std::string AuthEndpoint();
std::string AssetBundleAddress();  // of the folder of all content packs
// From now on another server, such as a practice server: "http://127.0.0.1:8075".
void useServer(std::string_view address);

// Whether requests made in one frame travel together. The start-up decides it when the player is known.
bool BatchServerRequests();
void setBatchServerRequests(bool together);

// What the start-up insists on: a network, and the data of the server and of this device.
enum class Need { Disabled, Optional, Required };
inline constexpr Need InternetRequirement = Need::Required;
inline constexpr Need ServerAuthorityState = Need::Required;
inline constexpr Need DeviceAuthorityState = Need::Disabled;

// What the social network is asked for when somebody signs in with it: to read, and to write.
inline constexpr std::array<std::string_view, 2> FacebookScopeRead{"public_profile", "email"};
inline constexpr std::array<std::string_view, 0> FacebookScopeWrite{};

// How a developer pretends that the connection is.
enum class Reliability { Perfect, Slow, Spotty, Australia };
}  // namespace Config

namespace Helpers {
// The environment that the developer's file or the player's record names, as "dev-"; mostly empty.
std::string UrlPrefix();
// A text from the developer's own "userConfig.json", or none.
Text UserConfig(std::string_view key);
}  // namespace Helpers

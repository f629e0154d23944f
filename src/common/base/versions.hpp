#pragma once

#include <string>
#include <string_view>

#include "common/settings/config.hpp"

// Version numbers of up to three parts, "1.71.1"; missing ones are 0.
namespace Helpers {
inline std::string Version() {
    return std::to_string(Config::Version) + "." + std::to_string(Config::SubVersion) + "." +
           std::to_string(Config::Build);
}

// How the first stands to the second. Throws GameError for what is no version.
enum class VersionComparison { Older, Equal, Newer };
VersionComparison CompareVersions(std::string_view version1, std::string_view version2);

// Whether this game is; false for what is no version.
bool IsAtLeastVersion(std::string_view version);
}  // namespace Helpers

#pragma once

#include <string_view>

// The store that a build runs under, and the kind of device that follows from it.
enum class DistributionPlatform { GooglePlay, AppleAppStore, AmazonApps, FacebookCanvas, Dev };
enum class HardwarePlatform { iOS, Android, WebGL, Editor };

HardwarePlatform hardwareOf(DistributionPlatform store);
std::string_view nameOf(HardwarePlatform hardware);  // as the server knows it

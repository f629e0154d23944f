#pragma once

#include "engine/services/outside.hpp"

// The device's other apps and pages. What kind of device it is stands in the platform profile.
namespace DeviceService {
inline constexpr OutsideService service{"device"};

inline void openAddress(std::string_view address) {
    service.ask("openAddress", {{"address", address}});
}
// In a browser: what the page's address has asked for is done, and shall not be done again with each reload.
inline void forgetParameter(std::string_view name) {
    service.ask("forgetParameter", {{"name", name}});
}
// This game's page in the device's settings, where permissions are given.
inline void openSettings() {
    service.ask("openSettings");
}
// The screen neither dims nor sleeps while the game runs.
inline void keepAwake() {
    service.ask("keepAwake");
}
// The whole game, as if the player had closed it and opened it again. A browser then has its newest version.
inline void beginAnew() {
    service.ask("beginAnew");
}

// Nothing that the game writes will be there when it begins again: some browsers refuse to keep anything.
inline bool forgets() {
    return service.fact("forgets").flag();
}

// The address that the game was opened by, the last time; or none.
inline Value launchAddress() {
    return service.fact("launchAddress");
}

// 0 to 1, or none; and "charging", "full", "unplugged" or "unknown".
inline Value batteryLevel() {
    return service.fact("batteryLevel");
}
inline std::string batteryState() {
    return std::string(service.fact("batteryState").text("unknown"));
}
}  // namespace DeviceService

#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// Questions about the device: its kind of screen, its system, and what it can do for the player's fingers and
// attention.
namespace Helpers {
// Wide dialogs fit: tablets, computers and the web.
bool IsBigScreen();
bool IsBigScreenBingo();  // the same, but on a computer the window's shape decides
bool isDesktop();

std::string DeviceOperationSystem();  // its version, as "13"; empty where that makes no sense
int32_t getAndroidSDKVersion();       // 0 elsewhere

// Short touches that a hand feels: "selection", "light", "medium", "heavy", "success", "warning" or "failure".
void Vibrate(std::string_view type);
bool VibrateEnabled();
void setVibrateEnabled(bool on);

// Whether the system itself asks before the game may send notifications.
inline constexpr int32_t AndroidPromptSDK = 33;
bool PlatformSupportsPushPrompt();
bool GetIOSNotificationsEnabled();
void OpenIOSNativeSettings();
}  // namespace Helpers

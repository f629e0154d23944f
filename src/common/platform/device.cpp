#include "common/platform/device.hpp"

#include "base/text/strings.hpp"
#include "common/settings/config.hpp"
#include "engine/files/settings.hpp"
#include "engine/platform/profile.hpp"
#include "engine/services/device/device.hpp"
#include "engine/services/device/haptics.hpp"
#include "engine/services/people/push.hpp"

using System = PlatformProfile::System;

bool Helpers::IsBigScreenBingo() {
    const PlatformProfile& device = PlatformProfile::current();
    float ratio = device.width / device.height;
    return device.system == System::Web || (ratio >= 1 && ratio <= 1.7f);
}
bool Helpers::IsBigScreen() {
    return PlatformProfile::current().systemText.starts_with("Windows") || IsBigScreenBingo();
}
bool Helpers::isDesktop() {
    return PlatformProfile::current().system == System::Desktop;
}

std::string Helpers::DeviceOperationSystem() {
    const PlatformProfile& device = PlatformProfile::current();
    if (device.system != System::Ios && device.system != System::Android) return {};
    std::vector<std::string_view> words = Strings::split(device.systemText, " ");
    size_t place = device.system == System::Ios ? 1 : 2;
    return place < words.size() ? std::string(words[place]) : std::string();
}

int32_t Helpers::getAndroidSDKVersion() {
    const PlatformProfile& device = PlatformProfile::current();
    return device.system == System::Android ? device.systemLevel : 0;
}

void Helpers::Vibrate(std::string_view type) {
    if (VibrateEnabled()) HapticService::play(type);
}
bool Helpers::VibrateEnabled() {
    return Settings::current().integer("vibrate", 1) == 1;
}
void Helpers::setVibrateEnabled(bool on) {
    Settings::current().set("vibrate", on);
}

bool Helpers::PlatformSupportsPushPrompt() {
    return PlatformProfile::current().system == System::Ios || getAndroidSDKVersion() >= AndroidPromptSDK;
}
bool Helpers::GetIOSNotificationsEnabled() {
    return PlatformProfile::current().system == System::Ios && PushService::allowed();
}
void Helpers::OpenIOSNativeSettings() {
    if (PlatformProfile::current().system == System::Ios) DeviceService::openSettings();
}

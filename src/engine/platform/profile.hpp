#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/value/value.hpp"

// What the game runs on, as one value: everything that differs between devices follows from it. A desktop can take any
// of the profiles in content/profiles/devices.json, and then behaves like that phone.
struct PlatformProfile {
    enum class System { Android, Ios, Web, Desktop };
    enum class Shop { Google, Apple, Amazon, Canvas, None };
    struct Insets {
        float left = 0, top = 0, right = 0, bottom = 0;
    };

    std::string name = "desktop";
    System system = System::Desktop;
    std::string pageAddress;  // of the page around the game, in a browser
    Shop shop = Shop::None;
    bool touch = false;    // fingers in place of a mouse
    bool backKey = false;  // escape goes back, as on Android

    float width = 1280, height = 720, dpi = 96;  // of the screen, in pixels; whoever has a real one says so
    Insets unsafe;                               // at the edges, behind notches and round corners

    std::string language = "English";  // by its English name
    std::string region = "US";
    std::string systemText = "Linux", model = "Desktop", deviceName = "Desktop";
    std::string deviceType = "Desktop";  // "Handheld", "Console", "Desktop" or "Unknown"
    int systemLevel = 0;                 // Android's API level
    int memory = 8192;                   // MB

    static PlatformProfile& current();

    // By name, for the command line. What the profiles do not know leaves everything as it was, and is logged.
    static bool use(std::string_view name);
    static std::vector<std::string> names();

    // Takes over the entries that a profile's file has.
    void read(const Map& entries);

    std::string_view languageCode() const;          // "de"; "en" when it is none that is known
    bool setLanguageCode(std::string_view wanted);  // false, and nothing changes, when it is none that is known

    // The same at every start on this device.
    static std::string deviceId();
};

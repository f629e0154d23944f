#include "engine/platform/profile.hpp"

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/registry/convert_type.hpp"
#include "base/time/random.hpp"
#include "engine/files/files.hpp"
#include "engine/files/settings.hpp"

namespace {
using System = PlatformProfile::System;
using Shop = PlatformProfile::Shop;

const EnumNames<System> systemNames("PlatformSystem", {{"android", System::Android},
                                                       {"ios", System::Ios},
                                                       {"web", System::Web},
                                                       {"desktop", System::Desktop}});
const EnumNames<Shop> shopNames("PlatformShop", {{"google", Shop::Google},
                                                 {"apple", Shop::Apple},
                                                 {"amazon", Shop::Amazon},
                                                 {"canvas", Shop::Canvas},
                                                 {"none", Shop::None}});

constexpr std::pair<std::string_view, std::string_view> languageCodes[] = {
    {"Afrikaans", "af"},  {"Arabic", "ar"},     {"Basque", "eu"},
    {"Belarusian", "be"}, {"Bulgarian", "bg"},  {"Catalan", "ca"},
    {"Chinese", "zh"},    {"Czech", "cs"},      {"ChineseSimplified", "zh"},
    {"Danish", "da"},     {"Dutch", "nl"},      {"ChineseTraditional", "zh"},
    {"English", "en"},    {"Estonian", "et"},   {"Faroese", "fo"},
    {"Finnish", "fi"},    {"French", "fr"},     {"German", "de"},
    {"Greek", "el"},      {"Hebrew", "he"},     {"Hungarian", "hu"},
    {"Icelandic", "is"},  {"Indonesian", "id"}, {"Italian", "it"},
    {"Japanese", "ja"},   {"Korean", "ko"},     {"Latvian", "lv"},
    {"Lithuanian", "lt"}, {"Norwegian", "no"},  {"Polish", "pl"},
    {"Portuguese", "pt"}, {"Romanian", "ro"},   {"Russian", "ru"},
    {"Slovak", "sk"},     {"Slovenian", "sl"},  {"SerboCroatian", "sr"},
    {"Spanish", "es"},    {"Swedish", "sv"},    {"Thai", "th"},
    {"Turkish", "tr"},    {"Ukrainian", "uk"},  {"Vietnamese", "vi"},
};

PerWorld<PlatformProfile> profile;

Value profiles() {
    return Files::readJson(Files::resources(), "profiles/devices.json");
}

template <class T>
void take(const Map& entries, std::string_view name, T& field) {
    if (const Value* value = entries.find(name)) field = ConvertType<T>::read(*value, nullptr);
}
}  // namespace

PlatformProfile& PlatformProfile::current() {
    return *profile;
}

bool PlatformProfile::use(std::string_view name) {
    Value all = profiles();
    const Map* entries = all[name].ifMap();
    if (!entries) {
        std::string known;
        for (auto& each : names()) known += ' ' + each;
        Log::error("there is no profile \"" + std::string(name) + "\"; there are:" + known);
        return false;
    }
    PlatformProfile made;
    made.name = name;
    if (!guard("the platform profile", [&] { made.read(*entries); })) return false;
    current() = made;
    return true;
}

std::vector<std::string> PlatformProfile::names() {
    std::vector<std::string> names;
    Value all = profiles();
    if (auto* map = all.ifMap())
        for (auto& entry : *map) names.push_back(entry.key.string());
    return names;
}

void PlatformProfile::read(const Map& entries) {
    take(entries, "system", system);
    take(entries, "shop", shop);
    take(entries, "touch", touch);
    take(entries, "backKey", backKey);
    take(entries, "width", width);
    take(entries, "height", height);
    take(entries, "dpi", dpi);
    if (auto* insets = entries["unsafe"].ifMap()) {
        take(*insets, "left", unsafe.left);
        take(*insets, "top", unsafe.top);
        take(*insets, "right", unsafe.right);
        take(*insets, "bottom", unsafe.bottom);
    }
    take(entries, "language", language);
    take(entries, "region", region);
    take(entries, "systemText", systemText);
    take(entries, "model", model);
    take(entries, "deviceName", deviceName);
    take(entries, "deviceType", deviceType);
    take(entries, "systemLevel", systemLevel);
    take(entries, "memory", memory);
}

std::string_view PlatformProfile::languageCode() const {
    for (auto& [english, code] : languageCodes)
        if (english == language) return code;
    return "en";
}

bool PlatformProfile::setLanguageCode(std::string_view wanted) {
    for (auto& [english, code] : languageCodes) {
        if (code != wanted) continue;
        language = english;
        return true;
    }
    return false;
}

std::string PlatformProfile::deviceId() {
    auto& settings = Settings::current();
    std::string id = settings.text("device_id");
    if (!id.empty()) return id;
    for (int i = 0; i < 32; ++i) id += "0123456789abcdef"[Random::current().integer(0, 16)];
    settings.set("device_id", id);
    return id;
}

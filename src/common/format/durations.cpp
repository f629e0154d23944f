#include "common/format/durations.hpp"

#include <algorithm>
#include <cmath>

#include "base/text/characters.hpp"
#include "base/text/elements.hpp"
#include "base/text/format.hpp"
#include "common/base/texts.hpp"
#include "common/localization/localizations.hpp"

namespace {
int32_t wholeSeconds(double seconds) {
    return static_cast<int32_t>(std::nearbyint(std::clamp<double>(seconds, INT32_MIN, INT32_MAX)));
}

struct Unit {
    int32_t seconds, most;  // how long it is, and how many are one of the next larger
    const char* shortKey;
    Text (*one)();
    Text (*many)();
};
constexpr Unit units[] = {
    {86400, INT32_MAX, "localizations_time_day_short", Localizations2::textTimeDay, Localizations2::textTimeDays},
    {3600, 24, "localizations_time_hour_short", Localizations2::textTimeHour, Localizations2::textTimeHours},
    {60, 60, "localizations_time_minute_short", Localizations2::textTimeMinute, Localizations2::textTimeMinutes},
    {1, 60, "localizations_time_second_short", Localizations2::textTimeSecond, Localizations2::textTimeSeconds},
};

// Some languages need a text of its own, as "Stunden" and "Sekunden" begin alike.
std::string letter(const Unit& unit) {
    if (const Text* own = Localizations2::Find(unit.shortKey)) return own->string();
    return Characters::lower(Elements::first(unit.many(), 1));
}

// English gives units a capital here; other languages write them as they always do.
std::string word(const Unit& unit, int32_t count) {
    Text name = count == 1 ? unit.one() : unit.many();
    return Localizations2::MyLanguageCode() == "en" ? StringExtensions::ToUpperFirstLetter(name) : name.string();
}
}  // namespace

std::string Helpers::TimeToHuman(double seconds, int32_t sigFigs, UnitNames names) {
    int32_t time = wholeSeconds(seconds);
    if (time < 1) return "0" + letter(units[3]);
    std::string text;
    for (const Unit& unit : units) {
        int32_t count = time / unit.seconds % unit.most;
        if (count == 0 || sigFigs-- <= 0) continue;
        if (!text.empty()) text += ' ';
        text += std::to_string(count) + (names == UnitNames::Short ? letter(unit) : " " + word(unit, count));
    }
    return text;
}

std::string Helpers::TimeToClock(double seconds) {
    int32_t time = std::max(wholeSeconds(seconds), 0) % 86400;
    int32_t hours = time / 3600, minutes = time / 60 % 60;
    std::string clock = hours > 0 ? std::to_string(hours) + ":" + Format::as("D2", minutes) : std::to_string(minutes);
    return clock + ":" + Format::as("D2", time % 60);
}

#include "common/format/dates.hpp"

#include <chrono>

#include "base/text/format.hpp"
#include "base/text/strings.hpp"
#include "base/time/clock.hpp"
#include "common/base/utils_math.hpp"
#include "common/localization/localizations.hpp"
#include "common/settings/settings.hpp"
#include "net/pipeline/server_time.hpp"

namespace {
constexpr int64_t secondsPerDay = 86400;

std::string monthName(const char* key, int month) {
    Text names = Localizations2::Get(key);
    std::vector<std::string_view> parts = Strings::split(names, ",");
    auto at = static_cast<size_t>(month - 1);
    return at < parts.size() ? std::string(Strings::trim(parts[at])) : "";
}

std::string padded(int number, size_t width) {
    std::string text = std::to_string(number);
    return text.size() < width ? std::string(width - text.size(), '0') + text : text;
}

// `letter` stands so many times in a row.
std::string part(const DateTime& time, char letter, size_t width) {
    switch (letter) {
        case 'y':
            return width > 2 ? padded(time.year, width) : padded(time.year % 100, width);
        case 'M':
            if (width > 2) return monthName(width > 3 ? "date_months" : "date_months_short", time.month);
            return padded(time.month, width);
        case 'd':
            return padded(time.day, width);
        case 'H':
            return padded(time.hour, width);
        case 'h':
            return padded((time.hour + 11) % 12 + 1, width);
        case 'm':
            return padded(time.minute, width);
        case 's':
            return padded(time.second, width);
        case 't':
            return std::string(time.hour < 12 ? "AM" : "PM").substr(0, width);
        default:
            return std::string(width, letter);
    }
}
}  // namespace

DateTime Helpers::unixTimeStampToDateTime(int64_t unixTimeStamp) {
    using namespace std::chrono;
    sys_seconds local{seconds(unixTimeStamp + Clock::current().utcOffset(static_cast<double>(unixTimeStamp)))};
    auto midnight = floor<days>(local);
    year_month_day date(midnight);
    hh_mm_ss time(local - midnight);
    return {int(date.year()),          int(unsigned(date.month())), int(unsigned(date.day())),
            int(time.hours().count()), int(time.minutes().count()), int(time.seconds().count())};
}

int64_t Helpers::convertDateToUnixTimestamp(const DateTime& time) {
    using namespace std::chrono;
    sys_days date = year(time.year) / month(unsigned(time.month)) / day(unsigned(time.day));
    return date.time_since_epoch().count() * secondsPerDay + time.hour * 3600 + time.minute * 60 + time.second;
}

std::string Helpers::formatDate(const DateTime& time, std::string_view pattern) {
    auto isLetter = [](char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); };
    std::string text;
    for (size_t at = 0; at < pattern.size();) {
        size_t end = at;
        while (end < pattern.size() && isLetter(pattern[end])) ++end;
        std::string_view word = pattern.substr(at, std::max(end - at, size_t{1}));
        at += word.size();
        if (word == "'") continue;
        bool alike = word.find_first_not_of(word[0]) == std::string_view::npos;
        text += alike && isLetter(word[0]) ? part(time, word[0], word.size()) : std::string(word);
    }
    return text;
}

std::string Helpers::getTimeStamp(int64_t unixTimeStamp, std::string_view pattern) {
    int64_t days = (static_cast<int64_t>(UnixSystemTime()) - unixTimeStamp) / secondsPerDay;
    if (days < 1) return formatDate(unixTimeStampToDateTime(unixTimeStamp), pattern);
    const Text* letter = Localizations2::Find("localizations_time_day_short");
    return std::to_string(days) + (letter ? letter->string() : "d");
}

double Helpers::UnixSystemTime() {
    return ServerTime::NowAccurate();
}
int32_t Helpers::unixDay(int32_t offset) {
    int64_t midnight = static_cast<int64_t>(UnixSystemTime()) / secondsPerDay * secondsPerDay;
    return static_cast<int32_t>((midnight + offset) / secondsPerDay);
}
bool Helpers::IsCurrentTimeBetween(int64_t startTime, int64_t endTime) {
    return UtilsMath::Between<int64_t>(ServerTime::Now(), startTime, endTime);
}
bool Helpers::TimeZoneWithinRange(std::vector<int32_t> range) {
    if (range.empty()) range = settingListInt("timezone_range");
    if (range.size() < 2) return false;
    double hours = Clock::current().utcOffset() / 3600.0;
    return UtilsMath::Between<double>(hours, range[0], range[1]);
}

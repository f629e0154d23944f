#include "common/format/dates.hpp"

#include <chrono>

#include "base/text/format.hpp"
#include "base/text/strings.hpp"
#include "base/time/clock.hpp"
#include "common/base/utils_math.hpp"
#include "common/detail/neighbours.hpp"
#include "common/localization/localizations.hpp"
#include "common/settings/settings.hpp"

namespace {
constexpr int64_t secondsPerDay = 86400;

std::string monthName(const char* key, std::string_view english, int month) {
    const Text* own = Localizations2::Find(key);
    std::vector<std::string_view> names = Strings::split(own ? own->view() : english, ",");
    auto at = static_cast<size_t>(month - 1);
    return at < names.size() ? std::string(Strings::trim(names[at])) : "";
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
            if (width > 3)
                return monthName("date_months", "January,February,March,April,May,June,July,August,September,October,"
                                                "November,December", time.month);
            if (width == 3)
                return monthName("date_months_short", "Jan,Feb,Mar,Apr,May,Jun,Jul,Aug,Sep,Oct,Nov,Dec", time.month);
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
    return {int(date.year()),
            int(unsigned(date.month())),
            int(unsigned(date.day())),
            int(time.hours().count()),
            int(time.minutes().count()),
            int(time.seconds().count())};
}

int64_t Helpers::convertDateToUnixTimestamp(const DateTime& time) {
    using namespace std::chrono;
    sys_days date = year(time.year) / month(unsigned(time.month)) / day(unsigned(time.day));
    return date.time_since_epoch().count() * secondsPerDay + time.hour * 3600 + time.minute * 60 + time.second;
}

std::string Helpers::formatDate(const DateTime& time, std::string_view pattern) {
    std::string text;
    while (!pattern.empty()) {
        if (pattern[0] == '\'') {
            size_t end = std::min(pattern.find('\'', 1), pattern.size());
            text += pattern.substr(1, end - 1);
            pattern.remove_prefix(std::min(end + 1, pattern.size()));
            continue;
        }
        size_t width = std::min(pattern.find_first_not_of(pattern[0]), pattern.size());
        text += part(time, pattern[0], width);
        pattern.remove_prefix(width);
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
    return Clock::current().utc();
}
int32_t Helpers::unixDay(int32_t offset) {
    int64_t midnight = static_cast<int64_t>(UnixSystemTime()) / secondsPerDay * secondsPerDay;
    return static_cast<int32_t>((midnight + offset) / secondsPerDay);
}
bool Helpers::IsCurrentTimeBetween(int64_t startTime, int64_t endTime) {
    return UtilsMath::Between(neighbours::serverTime(), startTime, endTime);
}
bool Helpers::TimeZoneWithinRange() {
    std::vector<int32_t> range = settingListInt("timezone_range");
    if (range.size() < 2) return false;
    double hours = Clock::current().utcOffset() / 3600.0;
    return UtilsMath::Between<double>(hours, range[0], range[1]);
}

#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// Moments, which the game keeps as seconds since 1970 in UTC, and how they read on the player's clock and calendar.
struct DateTime {
    int year = 1970, month = 1, day = 1;
    int hour = 0, minute = 0, second = 0;
};

namespace Helpers {
DateTime unixTimeStampToDateTime(int64_t unixTimeStamp);   // local time
int64_t convertDateToUnixTimestamp(const DateTime& time);  // as if it were UTC

// "MMM d, yyyy" is "Dec 5, 2026", with the months of the player's language; also MMMM, MM, M, dd, yy, HH, H, hh, h, mm,
// m, ss, s and tt for "PM". All else but "'" stays. Each language has its own order: see the text "date_medium".
std::string formatDate(const DateTime& time, std::string_view pattern);

// When something was said: the time of day, then how many days ago.
std::string getTimeStamp(int64_t unixTimeStamp, std::string_view pattern = "HH:mm");

double UnixSystemTime();                                        // also where the device's clock is wrong
int32_t unixDay(int32_t offset = 0);                            // since 1970, with the last midnight moved by seconds
bool IsCurrentTimeBetween(int64_t startTime, int64_t endTime);  // by the server's clock, both ends included
// Whether the device's distance from UTC, in hours, lies within the range; without one, the setting "timezone_range".
bool TimeZoneWithinRange(std::vector<int32_t> range = {});
}  // namespace Helpers

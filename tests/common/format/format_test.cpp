/*
 * Checks how numbers, durations and dates are written, by tables of inputs and expected texts. The
 * number tests come first, then durations, then the same calls in five languages, and last the
 * moments that depend on the offset from UTC. Unit letters, separators and date patterns follow
 * the player's language, so that test needs its tables, a signed-in player and a fresh
 * localization map, in this order. Rounding and cut-off points are chosen on purpose, and a
 * changed digit there is a changed rule.
 */
#include "base/text/format.hpp"
#include "common/format/dates.hpp"
#include "common/format/durations.hpp"
#include "common/format/numbers.hpp"
#include "common/localization/localizations.hpp"
#include "engine/files/desktop_folder.hpp"
#include "engine/files/files.hpp"
#include "tests/common/common_test.hpp"

using namespace Helpers;
using Formats = CommonTest;

TEST_F(Formats, LargeNumbers) {
    // NumberToHuman takes its K and M from this table.
    table("number_groups", R"({"1": {"name": "K"}, "2": {"name": "M"}})");
    const struct {
        // A tie goes to the even digit: 1250 is 1.25 and becomes 1.2K, while 1350 becomes 1.4K.
        // Rounding does not drop the decimal, so 9999 is 10.0K.
        const char *digits, *condensed;
    } rolling[] = {{"0", "0"},        {"999", "999"},     {"1000", "1.0K"},     {"1250", "1.2K"},   {"1350", "1.4K"},
                   {"9999", "10.0K"}, {"12345", "12.3K"}, {"123456", "123.5K"}, {"1000000", "1.0M"}};
    for (auto& [digits, condensed] : rolling)
        EXPECT_EQ(NumberToHuman(digits, NumberToHumanFormat::Condensed), condensed) << digits;
    EXPECT_EQ(NumberToHuman("12345", NumberToHumanFormat::Standard, 60, 6), "12,345");
    EXPECT_EQ(NumberToHuman("1000000"), "1.0 M");
    // The 40 ends up in the size tag around the unit.
    EXPECT_EQ(NumberToHuman("1000", NumberToHumanFormat::TwoLine, 40), "1.0\n<size=40>K</size>");

    // Two decimals at most, without zeros at the end. Numbers below 0 are not shortened. The unit
    // is chosen before rounding, so 999,999 becomes 1,000K and not 1M.
    const std::pair<int64_t, const char*> kilos[] = {{0, "0"},
                                                     {999, "999"},
                                                     {1500, "1.5K"},
                                                     {2000, "2K"},
                                                     {1234, "1.23K"},
                                                     {-1500, "-1500"},
                                                     {999'999, "1,000K"},
                                                     {1'000'000, "1M"},
                                                     {1'000'000'000'000'000'000, "1,000Q"}};
    for (auto& [number, text] : kilos) EXPECT_EQ(KiloFormat(number), text);
    // 1.125 lies exactly between two texts and goes to the even digit. With three decimals, as in
    // the next check, nothing is rounded.
    EXPECT_EQ(KiloFormat(1125), "1.12K");
    EXPECT_EQ(KiloFormat(1125, 3), "1.125K");
    EXPECT_EQ(KiloFormat(1000, 0), "1K");

    // Three digits count, wherever the point is: 604800 is 604.8K and becomes 605K. The padded
    // form fills up with zeros to three digits, so 5 is 5.00.
    const struct {
        float number;
        const char *text, *padded;
    } digits[] = {{5, "5", "5.00"},          {1234, "1.23K", "1.23K"}, {1200, "1.2K", "1.20K"},
                  {12345, "12.3K", "12.3K"}, {604800, "605K", "605K"}, {999999, "1,000K", "1,000K"},
                  {1e6f, "1M", "1.00M"}};
    for (auto& [number, text, padded] : digits) {
        EXPECT_EQ(SigFigs(number).ToString(), text);
        EXPECT_EQ(SigFigs(number).ToStringPadded(), padded);
    }

    std::string ordinals;
    // 11, 12 and 13 take th in spite of their last digit, and so does 112, but 102 does not. Zero
    // gets no ending.
    for (int number : {0, 1, 2, 3, 4, 11, 12, 13, 21, 102, 112}) ordinals += Ordinal(number) + " ";
    EXPECT_EQ(ordinals, "0 1st 2nd 3rd 4th 11th 12th 13th 21st 102nd 112th ");
}

TEST_F(Formats, Durations) {
    // The second number limits how many units are written: 3725 is 1h 2m 5s, and with two units
    // the 5s falls away. Units that are 0 are skipped and use up no place, so 86430 is 1d 30s. The
    // largest value is held at the int32 limit: 2,147,483,647 / 86,400 gives 24855 days.
    const struct {
        double seconds;
        int32_t units;
        const char *brief, *full;
    } cases[] = {{-5, 2, "0s", "0s"},
                 {0.4, 2, "0s", "0s"},
                 {45, 2, "45s", "45 Seconds"},
                 {60, 2, "1m", "1 Minute"},
                 {3725, 2, "1h 2m", "1 Hour 2 Minutes"},
                 {3661, 3, "1h 1m 1s", "1 Hour 1 Minute 1 Second"},
                 {86400, 1, "1d", "1 Day"},
                 {86430, 2, "1d 30s", "1 Day 30 Seconds"},
                 {259200, 2, "3d", "3 Days"},
                 {1e12, 1, "24855d", "24855 Days"}};
    for (auto& [seconds, units, brief, full] : cases) {
        EXPECT_EQ(TimeToHuman(seconds, units), brief) << seconds;
        EXPECT_EQ(TimeToHuman(seconds, units, UnitNames::Long), full) << seconds;
    }
    // Whole days are dropped: 90061 is one day and 1:01:01, and 86400 shows 0:00. Anything below 0
    // shows 0:00 as well.
    const std::pair<double, const char*> clocks[] = {{-1, "0:00"},      {59, "0:59"},    {3599, "59:59"},
                                                     {3600, "1:00:00"}, {86400, "0:00"}, {90061, "1:01:01"}};
    for (auto& [seconds, clock] : clocks) EXPECT_EQ(TimeToClock(seconds), clock);
}

TEST_F(Formats, TimesDatesAndNumbersInFiveLanguages) {
    const struct {
        const char *language, *brief, *full, *medium, *thousands, *kilos;
    } cases[] = {
        {"en", "1d 2h 3m 4s", "2 Hours 1 Minute", "Mar 5, 2027", "12,400", "1.5K"},
        {"de", "1T 2h 3m 4s", "2 Stunden 1 Minute", "5. März 2027", "12.400", "1,5K"},
        {"fr", "1j 2h 3m 4s", "2 heures 1 minute", "5 mars 2027", "12 400", "1,5K"},
        {"es", "1d 2h 3m 4s", "2 horas 1 minuto", "5 mar 2027", "12,400", "1.5K"},
        {"it", "1g 2h 3m 4s", "2 ore 1 minuto", "5 mar 2027", "12.400", "1,5K"},
    };
    for (auto& [language, brief, full, medium, thousands, kilos] : cases) {
        // Each language gets a world of its own, so that no table, player or map is left from the
        // one before. That is why the resources are set again as well.
        World other;
        World::Enter there(other);
        Files::useResources(std::make_unique<DesktopFolder>("content"));
        table("languages", R"({"1": {"code": "en", "active": 1}, "2": {"code": "de", "active": 1},
            "3": {"code": "fr", "active": 1}, "4": {"code": "es", "active": 1}, "5": {"code": "it", "active": 1}})");
        player({{"lang", language}});
        // Comes after player(), because the map is built for the language of whoever is signed in.
        Localizations2::UpdateLocalizationMap();
        // 93784 = 86400 + 2 * 3600 + 3 * 60 + 4, one of each unit.
        EXPECT_EQ(TimeToHuman(93784, 4), brief);
        EXPECT_EQ(TimeToHuman(7260, 2, UnitNames::Long), full);
        EXPECT_EQ(formatDate({2027, 3, 5}, Localizations2::Get("date_medium")), medium);
        EXPECT_EQ(Format::grouped(12400), thousands);
        EXPECT_EQ(KiloFormat(1500), kilos);
    }
}

TEST_F(Formats, MomentsAreLocal) {
    Clock& clock = Clock::current();
    // An hour and a half ahead, so that a mistake in hours or in minutes would show.
    clock.setUtcOffset(5400);
    DateTime time = unixTimeStampToDateTime(1'800'000'000);
    EXPECT_EQ(formatDate(time, "yyyy-MM-dd HH:mm:ss"), "2027-01-15 09:30:00");
    // Text in quotes is copied as it stands. The small h counts to twelve, so 13 becomes 1, and
    // single letters add no leading zero.
    EXPECT_EQ(formatDate({2027, 1, 15, 13, 5}, "h':'mm tt, d.M.yy"), "1:05 PM, 15.1.27");
    // The way back reads the date as UTC and does not take the offset off again: the result is
    // 5400 more than the stamp it came from.
    EXPECT_EQ(convertDateToUnixTimestamp(time), 1'800'005'400);
    EXPECT_EQ(convertDateToUnixTimestamp({1969, 12, 31, 23, 59, 59}), -1);

    // 3600 s after the 09:30 above, in local time.
    EXPECT_EQ(getTimeStamp(1'800'003'600), "10:30");
    EXPECT_EQ(getTimeStamp(1'800'000'000 - 25 * 3600), "1d");
    EXPECT_EQ(unixDay(-60), 20832);
    EXPECT_EQ(unixDay(86400), 20834);

    // The range is written as JSON text and counts in hours. An offset of 1.5 lies outside, and
    // exactly 1 is still inside.
    table("settings", R"({"1": {"name": "timezone_range", "value": "[-2, 1]"}})");
    EXPECT_FALSE(TimeZoneWithinRange());
    clock.setUtcOffset(3600);
    EXPECT_TRUE(TimeZoneWithinRange());
}

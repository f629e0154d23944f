/*
 * Checks number formats and composed texts against tables of exact results. A format is a letter
 * with digits or a picture such as 0.##, and compose applies such formats to numbered values
 * inside a text. Mistakes in either raise GameError.
 */
#include "base/text/format.hpp"

#include <gtest/gtest.h>

#include <cmath>

#include "base/life/guard.hpp"

TEST(Format, numbers) {
    // Halves round away from zero, 2.5 to 3 and -2.5 to -3, judged by the decimal digits: 2.675
    // gives 2.68 although the stored double lies just below it. A result of zero loses its minus,
    // and texts ignore the format.
    const std::tuple<const char*, Value, const char*> cases[] = {
        {"N0", 1234567.891, "1,234,568"},
        {"N2", 1234567.891, "1,234,567.89"},
        {"F2", 1234567.891, "1234567.89"},
        {"N0", 999, "999"},
        {"N0", -1000, "-1,000"},
        {"N0", INT64_MIN, "-9,223,372,036,854,775,808"},
        {"N0", 0.5, "1"},
        {"N0", 1.5, "2"},
        {"N0", 2.5, "3"},
        {"N0", -2.5, "-3"},
        {"N0", -0.4, "0"},
        {"N0", 999.5, "1,000"},
        {"F2", 2.675, "2.68"},
        {"F2", 0.004, "0.00"},
        {"F2", 0.005, "0.01"},
        {"F2", 0.0005, "0.00"},
        {"F2", 7, "7.00"},
        {"P2", 0.4567, "45.67 %"},
        {"P0", 1, "100 %"},
        {"G7", 12345678.0, "12345680"},
        {"G", 100.0 / 3, "33.3333333333333"},
        {"D3", 7, "007"},
        {"0.00", 1.2, "1.20"},
        {"00.0", 5.25, "05.3"},
        {"0.##", 12.5, "12.5"},
        {"$#,##0.00", 1234.5, "$1,234.50"},
        {"", 5.0, "5"},
        {"N0", "text", "text"},
    };
    for (auto& [format, value, wanted] : cases) EXPECT_EQ(Format::as(format, value), wanted) << format;
    EXPECT_EQ(Format::number(0.1f), "0.1");
    EXPECT_EQ(Format::number(1e21), "1000000000000000000000");
    EXPECT_EQ(Format::grouped(-INFINITY), "-Infinity");
    EXPECT_THROW(Format::as("Z", 1), GameError);
}

TEST(Format, composedTexts) {
    const Value values[] = {1500, "Ann", 2.5};
    // Doubled braces stand for one. A width after the comma pads on the left, a negative one on
    // the right, and the format follows the colon.
    const std::pair<const char*, const char*> cases[] = {
        {"{0:N0} for {1}!", "1,500 for Ann!"},
        {"{{{2}}}", "{2.5}"},
        {"[{1,5}|{1,-5}]", "[  Ann|Ann  ]"},
        {"", ""},
        {"{0,7:N0}", "  1,500"},
    };
    for (auto& [text, wanted] : cases) EXPECT_EQ(Format::compose(text, values), wanted);
    // {3} is one past the three values.
    for (const char* broken : {"{3}", "{", "}", "{}", "{x}", "{0", "{-1}", "{0,99999999}"})
        EXPECT_THROW(Format::compose(broken, values), GameError) << broken;
}

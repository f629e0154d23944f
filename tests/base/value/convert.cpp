/*
 * Checks how values of one kind are read as another. Where a value has no reading in the wanted
 * kind the result is empty, while needInteger throws instead. Integer texts are stricter than
 * number texts, which may hold commas, a point and an exponent.
 */
#include "base/value/convert.hpp"

#include <gtest/gtest.h>

#include "base/life/guard.hpp"
#include "tests/support/print.hpp"

TEST(Convert, integers) {
    // Halves go to the even neighbour: 2.5 to 2, 3.5 to 4. The double just below 0.5 must give 0,
    // although adding 0.5 and cutting would turn it into 1. -2^63 still fits, 9.3e18 does not.
    const std::pair<Value, std::optional<int64_t>> cases[] = {
        {nullptr, 0},
        {true, 1},
        {7, 7},
        {2.5, 2},
        {3.5, 4},
        {-2.5, -2},
        {-3.5, -4},
        {0.5, 0},
        {0.49999999999999994, 0},
        {9.3e18, {}},
        {-0x1p63, INT64_MIN},
        {" 7 ", 7},
        {"-3", -3},
        {"+4", 4},
        {"+-4", {}},
        {"2.5", {}},
        {"", {}},
        {"1,000", {}},
        {"12x", {}},
        {"99999999999999999999", {}},
        {List{1}, {}},
        {Map{}, {}},
    };
    for (auto& [value, wanted] : cases) EXPECT_EQ(Convert::integer(value), wanted) << Convert::text(value).view();
    EXPECT_EQ(Convert::integer32(2147483648), std::nullopt);
    EXPECT_EQ(Convert::integer32("-2147483648"), INT32_MIN);
    EXPECT_THROW(Convert::needInteger("two"), GameError);
}

TEST(Convert, numbers) {
    // Commas are refused after the point and at the start. Too small a number becomes 0, too large
    // a one is refused.
    const std::pair<Value, std::optional<double>> cases[] = {
        {nullptr, 0},      {true, 1},   {5, 5},          {"1,000.5", 1000.5}, {"0.25", 0.25},
        {" -1e3 ", -1000}, {".5", 0.5}, {"5.", 5},       {"1e-400", 0},       {"1e400", {}},
        {"", {}},          {".", {}},   {"1,5.5,5", {}}, {"nan", {}},         {"0x10", {}},
        {"1 2", {}},       {"1e", {}},  {",5", {}},      {"-", {}},           {List{}, {}},
    };
    for (auto& [value, wanted] : cases) EXPECT_EQ(Convert::number(value), wanted) << Convert::text(value).view();
}

TEST(Convert, texts) {
    // Decimals are written without an exponent and lose a trailing .0; lists and maps come out as
    // JSON.
    const std::pair<Value, const char*> cases[] = {
        {nullptr, ""},
        {true, "True"},
        {false, "False"},
        {-12, "-12"},
        {5.0, "5"},
        {0.1, "0.1"},
        {1e15, "1000000000000000"},
        {1e-7, "0.0000001"},
        {"as is", "as is"},
        {List{1, "a"}, "[1,\"a\"]"},
        {Map{{"a", nullptr}}, "{\"a\":null}"},
    };
    for (auto& [value, wanted] : cases) EXPECT_EQ(Convert::text(value), wanted);
}

TEST(Convert, floatsAsPeopleWriteThem) {
    for (float number : {0.1f, 12.9f, -0.3f, 16777216.f, 1.5f, 3.4e38f, 1e-40f})
        EXPECT_EQ(static_cast<float>(Value(number).number()), number);
    // A float is taken by its short decimal form, not widened bit by bit, which would give
    // 0.10000000149.
    EXPECT_EQ(Value(0.1f), Value(0.1));
    EXPECT_EQ(Convert::text(12.9f), "12.9");
}

TEST(Convert, toTheWantedKind) {
    EXPECT_EQ(Convert::to(Value::Kind::Integer, "5"), Value(5));
    EXPECT_EQ(Convert::to(Value::Kind::Integer, 2.5), Value(2));
    EXPECT_EQ(Convert::to(Value::Kind::Text, 5.0), Value("5"));
    EXPECT_EQ(Convert::to(Value::Kind::Flag, "TRUE"), Value(true));
    // The word counts as a flag, in capitals too, but the digit as text does not.
    EXPECT_EQ(Convert::to(Value::Kind::Flag, "1"), std::nullopt);
    EXPECT_EQ(Convert::to(Value::Kind::List, "[1]"), std::nullopt);
}

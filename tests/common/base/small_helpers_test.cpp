/*
 * Pins down the small helpers for versions, colours, packed texts, chance, time, angles and names,
 * mostly at their edges. Each test stands alone and compares results with values worked out by
 * hand. Where chance is involved, the checks hold for every possible draw. Bad input is answered
 * in different ways, by a GameError, an empty result or a default, and callers depend on which it
 * is.
 */
#include "common/base/bag.hpp"
#include "common/base/conversions.hpp"
#include "common/base/local_time.hpp"
#include "common/base/texts.hpp"
#include "common/base/utils_math.hpp"
#include "common/base/versions.hpp"
#include "tests/common/common_test.hpp"

using namespace Helpers;
using testing::ElementsAre;
using testing::UnorderedElementsAre;
using SmallHelpers = CommonTest;

TEST_F(SmallHelpers, Versions) {
    // Missing parts count as 0.
    EXPECT_EQ(CompareVersions("1.71", "1.71.0"), VersionComparison::Equal);
    // Parts are compared as numbers. As texts, 1.9 would come after 1.10.
    EXPECT_EQ(CompareVersions("1.9", "1.10"), VersionComparison::Older);
    EXPECT_EQ(CompareVersions("2", "1.99.99"), VersionComparison::Newer);
    EXPECT_THROW(CompareVersions("1", "one"), GameError);
    // The game's own version lies between the two lists: 1.71.1 is still reached, 1.71.2 is not. A
    // text that is no version gives false here, where CompareVersions throws.
    for (const char* older : {"1.71", "0.99", "1.71.1"}) EXPECT_TRUE(IsAtLeastVersion(older)) << older;
    for (const char* newer : {"1.71.2", "2", "new", ""}) EXPECT_FALSE(IsAtLeastVersion(newer)) << newer;
}

TEST_F(SmallHelpers, Colours) {
    // Alpha comes last, and a colour given without it is opaque.
    EXPECT_EQ(colorToString(Colour::hex(0xff0000)), "#FF0000FF");
    EXPECT_EQ(colorToString(stringToColor("#00FF0080")), "#00FF0080");
    EXPECT_EQ(stringToColor("00ff00"), Colour::hex(0x00ff00));
    EXPECT_EQ(stringToColor("255,0,0"), Colour::hex(0xff0000));
    // Whatever cannot be read becomes white, including five digits or two numbers of three.
    for (const char* none : {"", "red", "1,2", "#12345"}) EXPECT_EQ(stringToColor(none), Colour::white) << none;
}

TEST_F(SmallHelpers, PackedTextsComeBackWhole) {
    std::string text(5000, 'x');
    text += R"({"gold":"\u00e9"})";
    EXPECT_LT(CompressString(text).size(), 200u);
    EXPECT_EQ(DecompressString(CompressString(text)), text);
    // The server's own packing of "Marigale" begins so: a gzip stream whose upper half became two bytes each.
    EXPECT_TRUE(CompressString("Marigale").starts_with("H8KL"));
    EXPECT_FALSE(DecompressString("no Base64!"));
    // This is well-formed Base64, but it holds no packed text.
    EXPECT_FALSE(DecompressString("SGVsbG8="));
    // 2 << 20 is 2,097,152 characters. They pack well, so it is the size after unpacking that is
    // refused.
    EXPECT_FALSE(DecompressString(CompressString(std::string(2 << 20, 'x')))) << "more than anybody has";
}

TEST_F(SmallHelpers, AmountsAddUp) {
    // Three parts of at least 4 would need 12, so 10 is cut into 4 and 4 with 2 left over.
    EXPECT_THAT(distibuteValue(10, 3, 4), UnorderedElementsAre(4, 4, 2));
    EXPECT_THAT(distibuteValue(8, 2, 4), ElementsAre(4, 4));
    EXPECT_THAT(distibuteValue(0, 2, 4), ElementsAre());
    // With no number of parts given, the value stays whole.
    EXPECT_THAT(distibuteValue(7, 0, 0), ElementsAre(7));
    // When there is enough for both parts, neither may fall below 4. So 9 can only become 4 and 5,
    // in either order.
    for (int32_t value : {9, 20, 21}) {
        std::vector<int32_t> parts = distibuteValue(value, 2, 4);
        ASSERT_EQ(parts.size(), 2u);
        EXPECT_EQ(parts[0] + parts[1], value);
        EXPECT_GE(std::min(parts[0], parts[1]), 4);
    }
}

TEST_F(SmallHelpers, ABagHandsOutEachItemOnceARound) {
    Bag<Text> bag({"a", "b", "c"});
    for (int round = 0; round < 5; ++round) {
        std::vector<Text> picked{bag.Pick(), bag.Pick(), bag.Pick()};
        EXPECT_THAT(picked, UnorderedElementsAre("a", "b", "c"));
    }
    // The bag is now one pick into a round. After b is removed, the next two picks still give both
    // a and c, even if the first pick was one of them.
    bag.Pick();
    EXPECT_FALSE(bag.Remove("d"));
    EXPECT_TRUE(bag.Remove("b"));
    std::vector<Text> picked{bag.Pick(), bag.Pick()};
    EXPECT_THAT(picked, UnorderedElementsAre("a", "c"));
    bag.Clear();
    EXPECT_THROW(bag.Pick(), GameError);
    // Two items, three times each.
    EXPECT_EQ(Bag<int>({1, 2}, 3).Count(), 6u);
}

TEST_F(SmallHelpers, PicksByChance) {
    // The upper end is left out, so 3 to 7 offers four numbers. Asking for nine gives those four
    // instead of looking for more forever.
    std::vector<int32_t> numbers = RandomUniqueNumbers(3, 7, 9);
    EXPECT_THAT(numbers, UnorderedElementsAre(3, 4, 5, 6));
    // The argument lists the letters that may not come. With only z left the result is certain,
    // and with none left it is empty.
    EXPECT_EQ(GetRandomLetter("abcdefghijklmnopqrstuvwxy"), "z");
    EXPECT_EQ(GetRandomLetter("abcdefghijklmnopqrstuvwxyz"), "");
    std::vector<int> nothing;
    EXPECT_THROW(RandomElement(nothing), GameError);
}

TEST_F(SmallHelpers, LocalTimeIgnoresTheDevicesClock) {
    // The last second of day 0. The whole seconds stay at 86399 until the day turns, so one second
    // is left.
    LocalTime::set(86399);
    Clock::current().advance(0.9);
    EXPECT_EQ(LocalTime::get(), 86399);
    EXPECT_NEAR(LocalTime::getAccurate(), 86399.9, 1e-6);
    EXPECT_EQ(LocalTime::TimeToEndOfDay(), 1);
    Clock::current().advance(0.1);
    // At 86400 exactly the new day has begun, with all of its seconds still to come.
    EXPECT_EQ(LocalTime::TimeToEndOfDay(), 86400);
    EXPECT_EQ(LocalTime::getDay(), 1);
}

TEST_F(SmallHelpers, Angles) {
    auto near = [](Vec2 a, Vec2 b) { return distance(a, b) < 1e-5f; };
    EXPECT_TRUE(near(UtilsMath::PolarToCartesian(2, 90), {0, 2}));
    EXPECT_TRUE(near(UtilsMath::rotateVector2D({1, 0}, 90), {0, 1}));
    // Angles run from 0 upwards, so -45 degrees comes back as 315.
    EXPECT_FLOAT_EQ(UtilsMath::CartesianToPolar({1, -1}).angle, 315);
    // Values outside the first range are not held back: 20 is twice the way from 0 to 10, which
    // gives 100 + 2 * 100.
    EXPECT_FLOAT_EQ(UtilsMath::Map(20, 0, 10, 100, 200), 300);

    // A step of 90 gives three points, the start and the end among them. A step of 200 leaves a
    // single point, and a step of 0 would never arrive, so it throws.
    auto curve = UtilsMath::calculateCardiodCurve({1, 1}, {4, 5}, 90);
    ASSERT_EQ(curve.size(), 3u);
    EXPECT_EQ(curve[0], (Vec2{1, 1}));
    EXPECT_TRUE(near(curve[2], {4, 5}));
    EXPECT_EQ(UtilsMath::calculateCardiodCurve({}, {1, 1}, 200).size(), 1u);
    EXPECT_THROW(UtilsMath::calculateCardiodCurve({}, {1, 1}, 0), GameError);
}

TEST_F(SmallHelpers, WaysToWriteNames) {
    using namespace StringExtensions;
    // A run of capitals gets one underscore at most, and none goes before the first letter: ABCdef
    // becomes a_bcdef. Accented capitals count as capitals too.
    const std::pair<const char*, const char*> snakes[] = {{"myVariableName", "my_variable_name"},
                                                          {"PascalCase", "pascal_case"},
                                                          {"ABCdef", "a_bcdef"},
                                                          {"myABC", "my_abc"},
                                                          {"ÉtéÀParis", "été_àparis"}};
    for (auto& [camel, snake] : snakes) EXPECT_EQ(CamelToSnake(camel), snake);
    EXPECT_EQ(HumanToCamel("hello big world"), "helloBigWorld");
    EXPECT_EQ(HumanToSnake("Hello World"), "hello_world");
    // Each character of the second argument separates. The empty piece and the x are left out, not
    // read as 0.
    EXPECT_THAT(ToIntArray("[1, 2,,x]", "[],"), ElementsAre(1, 2));
    EXPECT_EQ(StripPunctuation("s.h-y… ¡ no!", Blanks::Strip), "shyno");
}

TEST_F(SmallHelpers, TypedTexts) {
    EXPECT_TRUE(IsStringClean(" "));
    // These are the texts that count as nothing; a blank does not.
    for (const char* nothing : {"", "0", "[]"}) EXPECT_FALSE(IsStringClean(nothing));
    // The rule is loose: it wants one @ with something before it and a dot inside the rest. Two
    // dots in a row pass, but a dot at either end of the domain does not.
    for (const char* good : {"a@b.c", "ann.lee@mail.example.org", "ü@b..c"}) EXPECT_TRUE(isEmailValid(good)) << good;
    for (const char* bad : {"", "@b.c", "a@b", "a@.c", "a@b.", "a@b@c.d", "a b@c.d", "a@"})
        EXPECT_FALSE(isEmailValid(bad)) << bad;

    // The index counts characters as they are seen. The thumb and its skin tone are one, so 2 is
    // the place behind them. An index outside the text goes to the nearer end.
    EXPECT_EQ(insertEmojiAtIndex("a👍🏽b", "🌼", 2), "a👍🏽🌼b");
    EXPECT_EQ(insertEmojiAtIndex("ab", "🌼", -1), "🌼ab");
    EXPECT_EQ(insertEmojiAtIndex("ab", "🌼", 9), "ab🌼");

    const Text members[] = {"id", "openShop", "openShops", "close"};
    // Capitals do not matter much here, and openShop is nearer than openShops.
    EXPECT_EQ(FindClosestMatchString("openshop", members), "openShop");
    // Even a text unlike all the members gets an index. Only the empty list yields an empty text.
    EXPECT_EQ(FindClosestMatchStringIndex("averylongnameindeed", members), 0u);
    EXPECT_EQ(FindClosestMatchString("x", {}), "");
}

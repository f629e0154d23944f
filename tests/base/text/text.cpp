/*
 * Checks the text helpers from bytes up to sorted names: decoding, visible characters, letter
 * classes, ordering, distance and cutting. Length has several measures here: one emoji is four
 * bytes and two UTF-16 units, and an element may join several code points. Sorting is compared
 * with one complete expected order.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "base/text/characters.hpp"
#include "base/text/compare.hpp"
#include "base/text/elements.hpp"
#include "base/text/strings.hpp"
#include "base/text/utf8.hpp"

using namespace std::string_view_literals;

TEST(Utf8, thereAndBack) {
    std::string text;
    // Codes at the edges of the encoded lengths, one byte to four.
    for (char32_t code : {0x1u, 0x7fu, 0x80u, 0x7ffu, 0x800u, 0xffffu, 0x10000u, 0x10ffffu}) Utf8::append(text, code);
    EXPECT_TRUE(Utf8::valid(text));
    // Six codes take one UTF-16 unit and the last two take a pair: 6 + 4 = 10.
    EXPECT_EQ(Utf8::units(text), 10u);
    EXPECT_EQ(Utf8::fromUtf16(Utf8::toUtf16(text)), text);
    EXPECT_EQ(Utf8::fromUtf16(u"a\xd83d"), "a\ufffd");
    // The emoji needs two units and only one is left after a, so it is dropped whole.
    EXPECT_EQ(Utf8::firstUnits("a😀b", 2), "a");
    EXPECT_EQ(Utf8::firstUnits("a😀b", 3), "a😀");
}

TEST(Utf8, refusesBrokenBytesAnywhere) {
    const char* broken[] = {
        "\x80", "\xc3", "\xc0\x80", "\xe0\x80\x80", "\xed\xa0\x80", "\xf0\x80\x80\x80", "\xf4\x90\x80\x80", "\xff"};
    // Varies the place of the broken bytes and what follows them, since a check that takes several
    // bytes at a time could miss some.
    for (std::string bytes : broken)
        for (size_t before : {0, 3, 8, 13}) {
            EXPECT_FALSE(Utf8::valid(std::string(before, 'a') + bytes));
            EXPECT_FALSE(Utf8::valid(std::string(before, 'a') + bytes + "aaaaaaaaa"));
        }
    std::string_view text = "\xc3(";
    // c3 wants a second byte and ( cannot be one; only the bad byte is consumed.
    EXPECT_EQ(Utf8::next(text), Utf8::replacement);
    EXPECT_EQ(text, "(");
}

TEST(Elements, countAsPeopleDo) {
    // Flags pair up from the left, so an odd letter stands alone. A joiner binds pictures, not a
    // letter and an emoji.
    const std::pair<std::string, std::vector<std::string>> cases[] = {
        {"", {}},
        {"Zoë", {"Z", "o", "ë"}},
        {"e\u0301a", {"e\u0301", "a"}},
        {"👍🏽👨‍👩‍👧x", {"👍🏽", "👨‍👩‍👧", "x"}},
        {"🇩🇪🇫🇷🇮", {"🇩🇪", "🇫🇷", "🇮"}},
        {"❤️a", {"❤️", "a"}},
        {"\r\n\n\u0301", {"\r\n", "\n", "\u0301"}},
        {"a\u200d😀", {"a\u200d", "😀"}},
    };
    for (auto& [text, wanted] : cases) {
        std::vector<std::string> found;
        for (std::string_view rest = text; !rest.empty();) found.emplace_back(Elements::next(rest));
        EXPECT_EQ(found, wanted);
        EXPECT_EQ(Elements::count(text), wanted.size());
    }
    EXPECT_EQ(Elements::first("👍🏽ab", 2), "👍🏽a");
    EXPECT_EQ(Elements::first("ab", 9), "ab");
}

TEST(Characters, casesAndClasses) {
    EXPECT_EQ(Characters::lower("ÀÇÉÑÖŒ ŠŽŸ ΑΩ ЖЯ 1_Z"), "àçéñöœ šžÿ αω жя 1_z");
    EXPECT_EQ(Characters::upper("àçéñöœß ÿ αω жя 1_z"), "ÀÇÉÑÖŒß Ÿ ΑΩ ЖЯ 1_Z");
    for (char32_t code : U"aÉßжΩ中"sv) EXPECT_TRUE(Characters::isLetter(code));
    for (char32_t code : U"!«»¿’–_()…。"sv) EXPECT_TRUE(Characters::isPunctuation(code));
    for (char32_t code : U"a1$+ €"sv) EXPECT_FALSE(Characters::isPunctuation(code));
    std::string plain;
    // One code in, one code out: æ becomes a and ß becomes s.
    for (char32_t code : U"ÁçÏñÖØýÿĀĦőŘşŰŹžæß"sv) Utf8::append(plain, Characters::withoutAccent(code));
    EXPECT_EQ(plain, "AcInOOyyAHoRsUZzas");
}

TEST(Compare, ordersNamesAsPeopleExpect) {
    // Letters decide first and accents or case only break ties, so Éclair comes before eclairs.
    // Digits compare one by one, which puts 10 before 2.
    const std::vector<std::string> wanted = {"",        " a",      "_bd",    "_stats", "_t",   "$5",     "1",
                                             "10",      "2",       "a",      "A",      "a_b",  "ab",     "apple",
                                             "Banana",  "cote",    "coté",   "côte",   "Côte", "eclair", "Éclair",
                                             "eclairs", "user_id", "userid", "userId", "Zoe",  "Zoë",    "ж"};
    std::vector<std::string> sorted = wanted;
    std::shuffle(sorted.begin(), sorted.end(), std::mt19937(3));
    std::sort(sorted.begin(), sorted.end(), Compare::Less());
    EXPECT_EQ(sorted, wanted);
    EXPECT_TRUE(Compare::sameWithoutCase("ÉCLAIR", "éclair"));
    EXPECT_FALSE(Compare::sameWithoutCase("ab", "abc"));
}

TEST(Compare, distance) {
    // Distances count UTF-16 units: é to e is one change, though é has two bytes, and dropping the
    // emoji costs two.
    const std::tuple<const char*, const char*, size_t> cases[] = {
        {"flaw", "lawn", 2}, {"", "abc", 3}, {"abc", "", 3}, {"kitten", "sitting", 3},
        {"a", "A", 1},       {"é", "e", 1},  {"😀", "", 2}};
    for (auto& [a, b, wanted] : cases) EXPECT_EQ(Compare::distance(a, b), wanted) << a;
}

TEST(Strings, cutAndJoin) {
    EXPECT_EQ(Strings::trim(" \t\u00a0a b\n "), "a b");
    EXPECT_EQ(Strings::trim(" \n "), "");
    EXPECT_EQ(Strings::trim("[1,2]", "[]"), "1,2");
    // Empty pieces are kept, so a, empty, b, empty joins to a--b-.
    EXPECT_EQ(Strings::join(Strings::split("a||b|", "|"), "-"), "a--b-");
    EXPECT_EQ(Strings::split("", ",").size(), 1u);
    EXPECT_EQ(Strings::join(Strings::splitAtAny("1,2;3", ",;"), " "), "1 2 3");
    EXPECT_EQ(Strings::replace("a\\nb\\n", "\\n", "\n"), "a\nb\n");
}

/*
 * Checks which stretch of a text an expression finds and which expressions are refused. The table
 * ignores case, beyond plain ASCII too. The last test makes sure that a search which cannot
 * succeed still ends soon.
 */
#include "base/text/pattern.hpp"

#include <gtest/gtest.h>

TEST(Pattern, findsTheFirstPlace) {
    struct Case {
        const char *expression, *text, *found;  // none: nowhere
    } cases[] = {
        {"b+", "abbbc", "bbb"},
        {"b+?", "abbbc", "b"},
        {"a|ab", "xab", "a"},
        {"(ab|a)(c|bcd)", "abcd", "abc"},
        {"^b", "ab", nullptr},
        {"c$", "abc", "c"},
        {"\\bass\\b", "class ass", "ass"},
        {"\\bass\\b", "classic", nullptr},
        {"[^a-c\\s]+", "ab 12-c", "12-"},
        {"[]x-]+", "a]-x", "]-x"},
        {"\\d{2,3}", "1 1234", "123"},
        {"(?:ha){2}", "hahaha", "haha"},
        {"x{a}", "x{a}", "x{a}"},
        {"ÉTÉ", "L'été", "été"},
        {"f.?[uü]+n", "FüN", "FüN"},
        {"\\w+", "… żółw!", "żółw"},
        {"a*", "baa", ""},
        {"(a*)*b", "aaaa", nullptr},
        {"\\.\\*", "a.*", ".*"},
    };
    for (const Case& one : cases) {
        auto found = Pattern(one.expression, Pattern::Case::Ignored).find(one.text);
        // An empty find is not the same as none: a* on baa matches at the very start and gives an
        // empty text.
        EXPECT_EQ(found.value_or("nowhere"), one.found ? one.found : "nowhere") << one.expression << " in " << one.text;
    }
    EXPECT_FALSE(Pattern("a").in("A"));
    std::string words = "none";
    for (int i = 0; i < 300; ++i) words += "|w" + std::to_string(i);
    // The end mark rules out the earlier alternatives w2 and w29, which also fit at that place.
    EXPECT_EQ(Pattern("(" + words + ")$").find("see w299"), "w299");
}

TEST(Pattern, nothingHoldsItUp) {
    // Besides bad syntax, excessive repeats are refused: the nested 900s would mean 729,000,000
    // copies.
    for (const char* wrong :
         {"(", ")", "a)", "[a", "*a", "a**", "\\", "\\1", "(?=a)", "a{3,2}", "a{9999}", "((a{900}){900}){900}"})
        EXPECT_FALSE(Pattern(wrong).valid()) << wrong;
    EXPECT_FALSE(Pattern(std::string(10000, '(')).valid());
    EXPECT_FALSE(Pattern("(a+)+(a+)+(a+)+$").in(std::string(20000, 'a') + "b"));  // others would try for years
}

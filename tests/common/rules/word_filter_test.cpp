/*
 * Matching ignores case, spaces and hyphens; an empty entry finds nothing, and the unclosed a+(b
 * does not spoil the others.
 */
#include "common/rules/word_filter.hpp"

#include <gtest/gtest.h>

TEST(WordFilter, TakesEntriesAsPatternsOrAsTheyStand) {
    WordFilter filter(List{"Mud(dy)?pie", "a+(b", "", "Übel"});
    for (const char* text : {"mudpie", "MUD pie", "a mu-ddy pie!", "so übel", "ÜBEL"})
        EXPECT_TRUE(filter.finds(text)) << text;
    for (const char* text : {"", "mud", "aaab", "anything else"}) EXPECT_FALSE(filter.finds(text)) << text;
}

/*
 * Checks the short form of large numbers, where the limit itself keeps the smaller unit: 1,000
 * stays "1000" while 1,001 becomes "1.0K".
 */
#include "features/social/records/chicklet_profile_records.hpp"

#include <gtest/gtest.h>

TEST(ProfileRecords, LargeNumbersAreShortened) {
    const std::pair<int64_t, const char*> cases[] = {
        {999, "999"},        {1'000, "1000"},     {1'001, "1.0K"},         {1'000'000, "1,000.0K"},
        {1'234'567, "1.2M"}, {1'500'000, "1.5M"}, {2'000'000'000, "2.0B"}, {-5, "-5"},
    };
    for (auto [number, shown] : cases)
        EXPECT_EQ(ChickletProfileRecords::formatLargeNumberTostring(number), shown) << number;
}

/*
 * Fills a Keyed map with 3 to 40 text keys and checks that each one still leads to its own value.
 */
#include "data/types/keyed.hpp"

#include <gtest/gtest.h>

#include <memory>

// With room made before, in between, or not at all.
TEST(Keyed, FindsEveryEntryAtAnySize) {
    for (size_t reserved : {0, 9, 40})
        for (int count : {3, 8, 9, 17, 40}) {
            Keyed<std::shared_ptr<int>> entries;
            // Room for 9 with 17 or 40 entries makes the map outgrow what was reserved.
            entries.reserve(reserved);
            for (int i = 0; i < count; ++i) entries.set(std::to_string(i), std::make_shared<int>(i));
            for (int i = 0; i < count; ++i) {
                auto* found = entries.find(std::to_string(i));
                ASSERT_TRUE(found) << i << " of " << count << " with room for " << reserved;
                EXPECT_EQ(**found, i);
            }
        }
}

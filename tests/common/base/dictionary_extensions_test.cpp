/*
 * Checks lookups in a Map whose key may be missing, empty, or hold a list as JSON text.
 */
#include "common/base/dictionary_extensions.hpp"

#include "tests/framework/game_test.hpp"

using DictionaryTest = GameTest;

TEST_F(DictionaryTest, ReadsWhatIsThere) {
    using namespace DictionaryExtensions;
    Map map{{"none", Value()}, {"json", "[1,2.5,\"3\"]"}, {"seven", "7"}, {"list", List{4, 5}}};
    EXPECT_EQ(Get(map, "missing", 5), Value(5));
    // The default stands in for a missing key only, not for an empty value.
    EXPECT_EQ(Get(map, "none", 5), Value());
    EXPECT_EQ(GetInts(map, "missing"), std::nullopt);
    // Entries are turned into whole numbers: 2.5 loses its fraction and the text "3" is read as 3.
    EXPECT_EQ(GetInts(map, "json"), (std::vector<int32_t>{1, 2, 3}));
    // A single number is no list and gives an empty one, whereas a missing key gives nullopt.
    EXPECT_EQ(GetInts(map, "seven"), std::vector<int32_t>());
    EXPECT_EQ(GetInts(map, "list"), (std::vector<int32_t>{4, 5}));
    EXPECT_NE(GetZML(map, "missing"), nullptr);
}

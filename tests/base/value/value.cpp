/*
 * Checks equality, sharing and the map's bookkeeping. Copies of a value share their lists and
 * maps, so a change through one handle shows in the others; copy separates one level and deepCopy
 * the whole. The map is also compared with a plain list and observed by values that look at it
 * while they end.
 */
#include "base/value/value.hpp"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "tests/support/print.hpp"

TEST(Value, equalOnlyWhenKindAndValueAgree) {
    const Value different[] = {nullptr, false, true,   0,       1,         5,     5.0,
                               "5",     "",    List{}, List{5}, List{5.0}, Map{}, Map{{"a", 5}}};
    // Each value equals itself alone, so 5, 5.0 and "5" all differ.
    for (const Value& a : different)
        for (const Value& b : different) EXPECT_EQ(a == b, &a == &b);
    EXPECT_EQ(Value(Map({{"a", 1}, {"b", 2}})), Value(Map({{"b", 2}, {"a", 1}})));
}

TEST(Value, sharesListsAndMapsUntilCopied) {
    Map inner{{"x", 1}};
    Value first = Map{{"inner", inner}};
    // shared is the same map, flat a new outer map with the same inner one, deep a new one
    // throughout.
    Value shared = first, flat = first.ifMap()->copy(), deep = first.deepCopy();
    inner.set("x", 2);
    shared.ifMap()->size();
    EXPECT_EQ(first["inner"]["x"], Value(2));
    EXPECT_EQ(shared["inner"]["x"], Value(2));
    EXPECT_EQ(flat["inner"]["x"], Value(2));
    EXPECT_EQ(deep["inner"]["x"], Value(1));
}

TEST(Value, survivesBeingReplacedByItsOwnPart) {
    Value value = Map{{"a", List{Map{{"b", "deep"}}}}};
    // The right side lies inside the map that the assignment lets go, so it must be secured before
    // the old content ends.
    value = value["a"][0]["b"];
    EXPECT_EQ(value, Value("deep"));
}

// Against a plain list of pairs, through growth, index and removals.
TEST(Map, behavesLikeAListOfPairs) {
    std::mt19937 random(7);
    Map map;
    std::vector<std::pair<std::string, int>> model;
    for (int step = 0; step < 20'000; ++step) {
        // Grows and shrinks in turn, through sizes with and without an index.
        bool growing = step / 500 % 2 == 0;
        std::string key = "key" + std::to_string(random() % 150);
        auto known = std::find_if(model.begin(), model.end(), [&](auto& entry) { return entry.first == key; });
        // Sets in about 8 of 10 steps while growing, in 2 of 10 while shrinking.
        if (random() % 10 < (growing ? 8u : 2u)) {
            map.set(key, step);
            if (known == model.end())
                model.emplace_back(key, step);
            else
                known->second = step;
        } else {
            EXPECT_EQ(map.remove(key), known != model.end());
            if (known != model.end()) model.erase(known);
        }
        if (step % 97) continue;
        Map copy = map.copy();
        ASSERT_EQ(copy.size(), model.size());
        for (size_t i = 0; i < model.size(); ++i) {
            ASSERT_EQ(map.at(i).key, model[i].first);
            ASSERT_EQ(copy[model[i].first], Value(model[i].second));
            ASSERT_EQ(map[model[i].first], Value(model[i].second));
        }
        // 97 divides 970, so these steps get past the check above. The second condition leaves the
        // odd multiples: 970, 2910 and so on.
        if (step % 970 == 0 && step % 1940) {
            map.clear();
            model.clear();
        }
    }
}

// The last entry's end looks at the map it was in.
TEST(Map, isWholeWhileItsValuesEnd) {
    struct Nosy {
        Map* map;
        size_t* seen;
        Nosy(Map* m, size_t* s) : map(m), seen(s) {}
        // Leaves the source without a map, so a moved-from object counts nothing when it ends.
        Nosy(Nosy&& other) noexcept : map(std::exchange(other.map, nullptr)), seen(other.seen) {}
        ~Nosy() {
            if (map) *seen += map->has("other") ? 1 : 0;
        }
    };
    Map map{{"other", 1}};
    size_t seen = 0;
    map.set("nosy", Value::box(Nosy(&map, &seen)));
    map.remove("nosy");
    map.set("nosy", Value::box(Nosy(&map, &seen)));
    map.clear();
    // One from remove and one from clear: in both, "other" is still found while nosy ends.
    EXPECT_EQ(seen, 2u);
}

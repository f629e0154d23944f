/*
 * Checks how numbers and other values are worked out from data: first the curves by themselves,
 * then special values inside a token, then general lookups. The later stages build on the earlier
 * ones, as lookups can hold rules and rules can hold curves. Most tests run through tables of
 * input and expected result, and they separate input that is handed back unchanged from input that
 * throws.
 */
#include "base/life/guard.hpp"
#include "base/time/random.hpp"
#include "data/ml/functions.hpp"
#include "data/ml/value_lookup.hpp"
#include "tests/data/ml/rules_test.hpp"

TEST(Functions, curves) {
    // There is no fixture here, so the test has to create and enter a world of its own.
    World world;
    World::Enter inside(world);
    // "linear/100/25" at 2 is 100 + 25 * 2 = 150, and halves go up: 0.5 becomes 1. "expo/10/2/2"
    // at 3 is 10 + 2 * 3^2 = 28, and "triangular/5/2" at 4 is 5 + 2 * (1 + 2 + 3 + 4) = 25. "set"
    // counts from 0 and stops at its ends. "index" reads pairs of threshold and value and takes
    // the last threshold reached, so 19 gives 2 and 20 gives 3; below the first threshold it gives
    // the last value.
    const struct {
        const char* curve;
        double x, expected;
    } cases[] = {
        {"linear/100/25", 2, 150},
        {"linear/0/0.5", 1, 1},
        {"linear/0/0.5", 3, 2},
        {"expo/10/2/2", 3, 28},
        {"static/4.5", 9, 4.5},
        {"points/5/10/20", 2.5, 10},
        {"set/5/10/20", -3, 5},
        {"set/5/10/20", 99, 20},
        {"set/5/10/20", 1, 10},
        {"triangular/5/2", 4, 25},
        {"index/0/1/10/2/20/3", 5, 1},
        {"index/0/1/10/2/20/3", 19, 2},
        {"index/0/1/10/2/20/3", 20, 3},
        {"index/0/1/10/2/20/3", -1, 3},
        {"index/5", 1, -1},
        {"lerp/10/20", 0.25, 12.5},
        {"12.5", 1, 12.5},
        {"letters", 1, 0},
        {"range/7/7", 1, 7},
        {"", 1, 0},
        {"index/0/1/10", 5, 1},
    };
    for (auto& [curve, x, expected] : cases) EXPECT_EQ(Functions::run(curve, x), expected) << curve << " at " << x;
    // At 20 the "index" curve reaches the threshold 10, which has no value after it. At 5 the same
    // curve works, so a curve that is cut short fails only for some inputs.
    for (const char* curve : {"points/5", "set", "linear/1", "linear/a/1", "index/0/1/10", "expo/1/1"})
        EXPECT_THROW(Functions::run(curve, 20), GameError) << curve;
    EXPECT_EQ(Functions::runInverse("linear/1/2", 5), -1);
    // The square root of (28 - 10) / 2 is 3. The comparison leaves room for the rounding of the
    // root.
    EXPECT_DOUBLE_EQ(Functions::runInverse("expo/10/2/2", 28), 3);
    EXPECT_EQ(Functions::runInverse("?", 5), 5);
}

TEST_F(RulesTest, valuesInTokens) {
    // Prize 1 has no weight and prize 3 is in another group, so the weighted draw below can only
    // give 2 and needs no fixed seed.
    table("prizes", R"({"1":{"weight":0,"group":"a"},"2":{"weight":5,"group":"a"},"3":{"weight":5,"group":"b"}})");
    set("hats", 3, "colour", "red");
    // Level 3 is what the curves receive: "linear/100/25" gives 175. The two values at the end are
    // the variables, counted from 0, so index "1" is 2.5.
    TabulonMLPtr rule = TabulonML::Make("[]", 3, nullptr, {10, 2.5});
    // A text is tried as a number, then as JSON, and otherwise stays a text. Progress 5 through
    // "lerp/0/0.7" is 3.5, rounded to 4. The clock stands 28'800 seconds into day 20833, so moving
    // it by an hour either way stays within that day. A lookup returns the row's key as text, or 0
    // if no row matches.
    const std::pair<const char*, Value> cases[] = {
        {"7", 7.0},
        {"true", 1.0},
        {R"("7.5")", 7.5},
        {R"("text")", "text"},
        {R"("{no json")", "{no json"},
        {R"("{\"type\":\"func\",\"func\":\"linear/0/2\"}")", 6.0},
        {R"({"type":"var","index":"1"})", 2.5},
        {R"({"type":"func","func":"linear/100/25"})", 175.0},
        {R"({"type":"mlProgress","ml":"0"})", 1.0},
        {R"({"type":"mlProgress","ml":"5","func":"lerp/0/0.7"})", 4.0},
        {R"({"type":"time","offset":60})", 1'800'000'060.0},
        {R"({"type":"day"})", 20833.0},
        {R"({"type":"day","time_offset":3600,"offset":1})", 20833.0},
        {R"({"type":"day","time_offset":-3600})", 20833.0},
        {R"({"type":"lookup","rowSet":"hats","lookupColumn":"colour","value":"red","returnColumn":"type"})", "3"},
        {R"({"type":"lookup","rowSet":"hats","lookupColumn":"colour","value":"blue","returnColumn":"type"})", 0},
        {R"({"type":"weightedRandom","table":"prizes","column":"weight","where":[["group","=","a"]]})", 2},
        {R"({"type":"unknown"})", 0},
        {R"({"lookup_type":"ml_can_afford","ml":"1"})", 1.0},
    };
    for (auto& [value, expected] : cases) EXPECT_EQ(rule->getSpecial(read(value)), expected) << value;
    // Two variables exist, so index 2 is one too far. Unlike an unknown type, which gives 0, these
    // are errors.
    for (const char* value : {"null", "{}", R"({"type":"var","index":2})", R"({"type":"var"})",
                              R"({"type":"weightedRandom","table":"none","column":"weight"})"})
        EXPECT_THROW(rule->getSpecial(read(value)), GameError) << value;

    // As an amount, only a number with a fraction will do.
    EXPECT_THROW(make("[" + coins(R"("operator":">=","target":{"type":"unknown"})") + "]")->canAfford(), GameError);
}

TEST_F(RulesTest, lookups) {
    // This table is used when a naming lookup names none; "items" must be asked for explicitly.
    table("naming_service", R"({"1":{"name":"ball","value":"Ball"}})");
    table("items", R"({"4":{"name":"hat","value":"Hat","colour":"red"}})");
    // A null expectation means that the input comes back as it was. The parts of a lookup may be
    // lookups themselves: with no "en" text, the name is resolved through item 4 to "red".
    // Placeholders without a variable, such as {m}, stay in the text. Where rules choose the
    // value, "0" fails and "1" holds, so the second entry wins. An id may also be a rule, whose
    // progress is then the id: hat 1 is worn 4 times, which leads to item 4.
    const std::pair<const char*, const char*> cases[] = {
        {R"({"lookup_type":"localized","en":"Hello","name":"?"})", R"("Hello")"},
        {R"({"lookup_type":"localized","xx":"Hello","name":{"lookup_type":"type_select","id":4,"table":"items","column":"colour"}})",
         R"("red")"},
        {R"({"lookup_type":"str_replace","value":"{n} of {m}","vars":{"{n}":5}})", R"("5 of {m}")"},
        {R"({"lookup_type":"str_replace"})", R"("")"},
        {R"({"lookup_type":"naming_service","name":"ball"})", R"("Ball")"},
        {R"({"lookup_type":"naming_service","lookup":"red","table":"items","lookup_column":"colour"})", R"("Hat")"},
        {R"({"lookup_type":"naming_service","name":"none"})", nullptr},
        {R"({"lookup_type":"typeSelect","id":"[{\"type\":\"cell\",\"rowSet\":\"hats\",\"rowKey\":1,\"column\":\"worn\"}]","table":"items","column":"name"})",
         R"("hat")"},
        {R"({"lookup_type":"ml_progress_func","ml":"5","func":"lerp/0/0.7"})", "4"},
        {R"({"lookup_type":"ml_progress_func"})", nullptr},
        {R"({"lookup_type":"ml_can_afford_value","mls":{"0":1,"1":2},"values":[{"value":3}]})", "2"},
        {R"({"lookup_type":"ml_can_afford_value","mls":{"0":1},"values":[{"value":3}],"default_value":4})", "4"},
        {R"({"lookup_type":"ml_can_afford_value","mls":{"[{}]":1},"values":[{"ml":"0","value":3},{"value":5}]})", "5"},
        {R"({"lookup_type":"ml_can_afford_value"})", R"("")"},
        {R"({"lookup_type":"expression","expression_type":"or","values":[{"_req_ml":[{"type":"iap","typeId":1}]},{"a":1}]})",
         R"({"a":1})"},
        {R"({"lookup_type":"unknown"})", nullptr},
        {R"({"a":1})", nullptr},
        {R"("{\"lookup_type\":\"localized\",\"en\":\"Hello\"}")", R"("Hello")"},
        {R"("{broken")", nullptr},
        {"5", nullptr},
    };
    set("hats", 1, "worn", 4);
    for (auto& [value, expected] : cases)
        EXPECT_EQ(ValueLookup::Lookup(read(value)), read(expected ? expected : value)) << value;
    // A missing table is an error, whereas a missing name only returns the input.
    EXPECT_THROW(ValueLookup::Lookup(read(R"({"lookup_type":"type_select","id":4,"table":"none","column":"a"})")),
                 GameError);
}

// Each of these would go on for ever.
TEST_F(RulesTest, dataThatRefersToItself) {
    // Both variables lead back to the same name, so each level would double the work as well as
    // deepen the recursion.
    table("naming_service", R"({"1":{"name":"a","value":{"lookup_type":"str_replace","value":"xy","vars":{
        "x":{"lookup_type":"naming_service","name":"a"},"y":{"lookup_type":"naming_service","name":"a"}}}}})");
    const Value endless = read(R"({"lookup_type":"naming_service","name":"a"})");
    // A lookup that meets itself gives up, logs the fact and returns the original value.
    EXPECT_EQ(ValueLookup::Lookup(endless), endless);
    EXPECT_THAT(logged, testing::HasSubstr("refers to itself"));

    table("chance_drop_groups", R"({"1":{"cost":[{"type":"chanceDrop","group":1},{"type":"chanceDrop","group":1}]},
        "2":{"cost":"1"}})");
    // For a rule the circle is an error instead, because there is no sensible number to return.
    EXPECT_THROW(make(R"([{"type":"chanceDrop","group":1}])")->progress(), GameError);
    // The same token type with a plain cost still works, so only the circle is refused.
    EXPECT_TRUE(make(R"([{"type":"chanceDrop","group":2}])")->canAfford());
}

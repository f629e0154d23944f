/*
 * Checks reading and writing of JSON from both sides. Reading keeps whole numbers apart from
 * decimals, keeps the order of keys, and refuses malformed text with a message. Writing has a
 * compact ASCII form and an indented one for people, and both must read back as an equal value.
 */
#include "base/value/json.hpp"

#include <gtest/gtest.h>

#include <cmath>

#include "base/life/guard.hpp"
#include "tests/support/print.hpp"

namespace {

Value deep(int levels) {
    Value value = 1;
    for (int i = 0; i < levels; ++i) value = List{value};
    return value;
}

}  // namespace

TEST(Json, keepsKindsAndOrder) {
    Value read =
        Json::read(R"( {"b":[1,-2,3.0,1e2,true,null,"x"],"a":{},"b2":9223372036854775807,"c":9223372036854775808} )");
    // 9223372036854775807 is the largest 64-bit integer; one more no longer fits and is read as a
    // decimal.
    Value wanted = Map{{"b", List{1, -2, 3.0, 100.0, true, nullptr, "x"}},
                       {"a", Map{}},
                       {"b2", INT64_MAX},
                       {"c", 9223372036854775808.0}};
    EXPECT_EQ(read, wanted);
    EXPECT_EQ(Json::write(read).substr(0, 5), "{\"b\":");
    EXPECT_EQ(read.ifMap()->at(3).key, "c");
}

TEST(Json, lastOfEqualKeysWinsInTheFirstPlace) {
    EXPECT_EQ(Json::write(Json::read(R"({"a":1,"b":{"a":5},"a":2})")), R"({"a":2,"b":{"a":5}})");

    std::string many = "{";
    for (int round = 0; round < 2; ++round)
        for (int i = 0; i < 50; ++i) many += "\"k" + std::to_string(i) + "\":" + std::to_string(round) + ",";
    many.back() = '}';
    Value read = Json::read(many);
    // 100 pairs leave 50 keys, each in its first place with the value of the second round.
    ASSERT_EQ(read.ifMap()->size(), 50u);
    EXPECT_EQ(read.ifMap()->at(7).key, "k7");
    EXPECT_EQ(read["k7"], Value(1));
}

TEST(Json, refusesWhatIsNoJson) {
    using namespace std::string_literals;
    // Among these are unpaired surrogates, overlong bytes and zero bytes, which need the s suffix
    // because the string would otherwise end there. 201 levels are one too many.
    const std::string broken[] = {"",
                                  " ",
                                  "[1,2",
                                  "[1] 2",
                                  "{a:1}",
                                  "[1,]",
                                  "01",
                                  "\"a\nb\"",
                                  "\"\xff\"",
                                  "\"\xc0\xaf\"",
                                  "\"\xed\xa0\x80\"",
                                  R"("\ud83d")",
                                  R"("\ud83d)",
                                  R"("\ude00")",
                                  R"("\ude00\ud83d")",
                                  "1\0"s,
                                  "[\0]"s,
                                  std::string(201, '[') + std::string(201, ']'),
                                  std::string(1'000'000, '['),
                                  "1e999"};
    for (const std::string& text : broken) {
        Json::Error error;
        EXPECT_TRUE(Json::read(text, &error).none()) << text.substr(0, 40);
        EXPECT_FALSE(error.message.empty()) << text.substr(0, 40);
    }
    Json::Error error{3, "old"};
    Json::read("[1,\n2,\n\"a\" 3]", &error);
    // Two line breaks come before the mistake.
    EXPECT_EQ(error.line, 3u);
    // A proper null reads as none as well, so the message tells it from a failure and the one left
    // from before must be cleared.
    EXPECT_TRUE(Json::read("null", &error).none());
    EXPECT_TRUE(error.message.empty());
    // deep(199) writes 199 brackets and then 1; putting [] at index 199 gives 200 levels, the most
    // that is accepted.
    EXPECT_EQ(Json::read(std::string(200, '[') + std::string(200, ']')),
              Json::read(Json::write(deep(199)).replace(199, 1, "[]")));
}

TEST(Json, writesOneForm) {
    // Control codes and codes beyond ASCII are escaped, the emoji as a surrogate pair, and a bad
    // byte becomes fffd. 5.0 keeps its point so that it reads back as a decimal; what JSON cannot
    // express becomes null.
    const std::pair<Value, const char*> cases[] = {
        {"caf\u00e9 \U0001f600 \"\\/\n\x7f", R"("caf\u00e9 \ud83d\ude00 \"\\/\u000a\u007f")"},
        {"a\xff", R"("a\ufffd")"},
        {List{5, 5.0, 0.1, 1e15, -0.0, 1e-7, 123456789.25}, "[5,5.0,0.1,1e+15,-0.0,1e-07,123456789.25]"},
        {List{std::nan(""), INFINITY, Value::box(3)}, "[null,null,null]"},
        {Map{{"", Map{}}, {"a", List{}}}, R"({"":{},"a":[]})"},
    };
    for (auto& [value, text] : cases) EXPECT_EQ(Json::write(value), text);
}

TEST(Json, readsBackWhatItWrote) {
    Value value = Map{{"numbers", List{5, 5.0, 0.1, 1.0 / 3, 1e300, 5e-324, 1e15, 100000.0, INT64_MIN}},
                      {"texts", List{"", "\u4e2d\u6587 \U0001f1e9\U0001f1ea \t\x01", Map{{"\u00e9", true}}}}};
    EXPECT_EQ(Json::read(Json::write(value)), value);
    EXPECT_EQ(Json::read(Json::writePretty(value)), value);
}

TEST(Json, writesForPeople) {
    // A list of plain values stays on one line; a list holding maps gets a line for each item.
    Value value = Map{{"name", "Zoë"}, {"size", List{1, 2}}, {"rows", List{Map{{"id", 1}}, Map{}}}, {"none", List{}}};
    EXPECT_EQ(Json::writePretty(value), R"({
  "name": "Zoë",
  "size": [1, 2],
  "rows": [
    {
      "id": 1
    },
    {}
  ],
  "none": []
}
)");
}

TEST(Json, aListWithinItselfIsAnErrorAndNoCrash) {
    List list;
    // Lists are shared, not copied, so this one now contains itself and has no deepest level to
    // reach.
    list.add(list);
    EXPECT_THROW(Json::write(list), GameError);
    // Takes the list out of itself, so that no circle is left behind.
    list.clear();
}

/*
 * Builds definition tables from JSON and checks how their columns are converted, how rows are
 * ordered, found and filtered, and how translations and overrides change them. A test that goes
 * through TypeSelect registers its table first with the fixture's table function; one that needs a
 * single value takes a row from rowOf. The fixture enters a world of its own and collects log
 * lines, because some readers report a missing column in the log while others throw.
 */
#include <gmock/gmock.h>

#include "base/life/guard.hpp"
#include "base/log/log.hpp"
#include "base/time/random.hpp"
#include "base/value/json.hpp"
#include "data/types/type_select.hpp"
#include "tests/support/print.hpp"

using testing::ElementsAre;

namespace {
class DefinitionTables : public testing::Test {
protected:
    DefinitionTables() {
        Log::setQuiet(true);
        Log::onLine().add([this](LogKind, std::string_view line) { log.emplace_back(line); });
    }

    // The JSON has to be a map of row keys to rows. The table is both registered and returned, so
    // a test can go on changing it.
    static TypeTablePtr table(const char* name, const char* json) {
        TypeTablePtr made = TypeTable::make(name, *Json::read(json).ifMap());
        TypeSelect::Singleton().register_(name, made);
        return made;
    }
    // The row has id 12 in a table named shop_items, which is what the log messages below quote.
    // That table is not registered, and the returned row has to keep it alive.
    static TypeRowPtr rowOf(const Value& value) {
        return TypeTable::make("shop_items", {{"12", Map{{"column", value}}}})->first();
    }
    // Writes the id of each row in walking order with a space after it, so expected texts end in a
    // space as well.
    static std::string keys(const TypeTablePtr& table) {
        std::string keys;
        for (TypeRow& row : table) keys += row.idText().string() + " ";
        return keys;
    }

    World world;
    // Has to come after world: it is built from it, and members are destroyed in reverse order.
    World::Enter inside{world};
    std::vector<std::string> log;
};
}  // namespace

TEST_F(DefinitionTables, readersOfAColumn) {
    const struct {
        Value value;
        int32_t asInt;
        std::optional<float> asFloat;  // none: it throws
        const char* asString;
    } cases[] = {
        {12, 12, 12, "12"},
        {" 7 ", 7, 7, " 7 "},
        {"12.5", 0, 12.5f, "12.5"},
        {"1,000.5", 0, 1000.5f, "1,000.5"},
        {2.5, 2, 2.5f, "2.5"},
        {3.5, 4, 3.5f, "3.5"},
        {int64_t{1} << 40, 0, 0x1p40f, "1099511627776"},
        {true, 1, 1, "True"},
        {nullptr, 0, 0, ""},
        {"yes", 0, {}, "yes"},
        {List{1, 2}, 0, {}, "[1,2]"},
        {Map{{"a", 1}}, 0, {}, "{\"a\":1}"},
    };
    // Text has to be a whole number to count as an int, so "12.5" gives 0, though spaces around "
    // 7 " do no harm. Halves round to the even neighbour: 2.5 gives 2 and 3.5 gives 4. 2 to the
    // power of 40 does not fit and gives 0 as well.
    for (auto& [value, asInt, asFloat, asString] : cases) {
        TypeRowPtr row = rowOf(value);
        EXPECT_EQ(row->getInt("column"), asInt) << asString;
        // The bool follows the int, so "12.5" and "yes" are both false.
        EXPECT_EQ(row->getBool("column"), asInt != 0) << asString;
        EXPECT_EQ(row->getString("column"), asString);
        EXPECT_EQ(row->get<int>("column"), asInt) << asString;
        if (asFloat)
            EXPECT_EQ(row->getFloat("column"), *asFloat);
        else
            EXPECT_THROW(row->getFloat("column"), GameError) << asString;
    }
    EXPECT_EQ(Value(*rowOf("[1,2]")->getJsonList("column")), Value(List{1, 2}));
    EXPECT_EQ(rowOf("[1,2")->getJson("column"), Value());
    // Start 100 plus 25 for each step: 100 + 2 * 25 = 150.
    EXPECT_EQ(rowOf("linear/100/25")->runFunction("column", 2), 150);
    EXPECT_EQ(rowOf("#ff0000")->get<Colour>("column"), Colour(1, 0, 0));
    EXPECT_EQ(rowOf("255,0,0")->get<Colour>("column"), Colour(1, 0, 0));
}

TEST_F(DefinitionTables, missingColumn) {
    TypeRowPtr row = rowOf(1);
    EXPECT_EQ(row->getInt("cost"), 0);
    EXPECT_EQ(row->getInt64("cost"), 0);
    // The two int readers above give 0 without a word. The five calls that follow leave three
    // lines in the log, and two of them throw.
    EXPECT_EQ(log.size(), 0);
    EXPECT_THROW(row->getRaw("cost"), GameError);
    EXPECT_THROW(row->getFloat("cost"), GameError);
    EXPECT_EQ(row->getString("cost"), "");
    EXPECT_EQ(row->getJson("cost"), Value());
    EXPECT_EQ(row->get<int>("cost"), 0);
    EXPECT_THAT(log, ElementsAre("Couldn't find cost in type row (shop_items:12)",
                                 "cost was not found in this type table (shop_items:12)",
                                 "cost is not in type row! This row is ID 12, of table shop_items"));
}

TEST_F(DefinitionTables, textsInSeveralLanguages) {
    TypeRowPtr row = rowOf("{\"m_en\":\"Hat\",\"de\":\"Hut\"}");
    EXPECT_EQ(row->getString("column"), "{\"m_en\":\"Hat\",\"de\":\"Hut\"}");
    TypeTablePtr settings = table("settings", R"({"1": {"name": "parse_type_localizations", "value": "1"}})");
    EXPECT_EQ(row->getString("column"), "Hat");
    // The setting is looked up at each read, so changing its row works at once on a row that was
    // read before.
    settings->row(1)->set("value", 0);
    EXPECT_EQ(row->getString("column"), "{\"m_en\":\"Hat\",\"de\":\"Hut\"}");
    EXPECT_EQ(rowOf("{not json}")->getString("column"), "{not json}");
}

TEST_F(DefinitionTables, keepTheOrderOfTheServer) {
    // Row 3 comes first because the JSON says so, and "no row" is dropped because 5 is not a row.
    TypeTablePtr rooms = table("rooms", R"({"3": {"id": 3}, "1": {"id": 9}, "2": {}, "no row": 5})");
    EXPECT_EQ(rooms->count(), 3);
    EXPECT_EQ(rooms->first()->id(), 3);
    // Lookup goes by the key in the JSON, while id() prefers the id column: key 1 has id 9.
    // Without that column the key serves as id.
    EXPECT_EQ(rooms->row(1)->id(), 9);
    EXPECT_EQ(rooms->row("2")->id(), 2);
    EXPECT_EQ(rooms->row(4), nullptr);

    Map many;
    for (int i = 0; i < 40; ++i) many.set(std::to_string(i), Map{{"size", i}});
    TypeTablePtr large = TypeTable::make("large", many);
    for (int i = 0; i < 40; ++i) EXPECT_EQ(large->row(i)->getInt("size"), i);

    TypeRowPtr old = rooms->first();
    // Row 3 is replaced in its old place and 7 goes to the end. A pointer taken before still leads
    // to the old row, which knows nothing of the new name.
    rooms->append({{"7", Map{}}, {"3", Map{{"name", "new"}}}});
    EXPECT_EQ(keys(rooms), "3 9 2 7 ");
    EXPECT_EQ(rooms->first()->getString("name"), "new");
    EXPECT_FALSE(old->hasColumn("name"));
    // next() does not follow the order of the server, 3, 1, 2, 7, which would lead from the last
    // row back to 3.
    EXPECT_EQ(rooms->last()->next(), rooms->row(1));
    EXPECT_EQ(rooms->row(1)->next(), rooms->row(2));
}

TEST_F(DefinitionTables, queries) {
    TypeTablePtr rooms = table("rooms", R"({
        "1": {"group": 7, "name": "a", "size": 2.5, "weight": 0},
        "2": {"group": "7", "name": "b", "size": 12, "weight": 3},
        "3": {"name": "c", "size": 25, "weight": 1},
        "4": {"group": "x", "name": " b", "size": 2.502, "weight": 0}})");
    using Where = TypeTable::Where;
    // The results come condition by condition: weight 1 finds row 3, group 7 finds rows 1 and 2,
    // and the size finds row 3 again, which is not repeated.
    const std::vector<Where> either = {{"weight", "=", 1}, {"group", "=", 7}, {"size", ">", 20.0}};
    // Against a number, 7 and "7" are equal, and a missing group or "x" reads as 0. An unknown
    // operator finds nothing. For texts, less and greater both find the rows that differ. A list
    // in text is split at the commas and keeps its spaces, so "a, b" finds " b" in row 4 and not
    // "b" in row 2.
    const std::pair<TypeTablePtr, const char*> cases[] = {
        {rooms->where("group", "=", 7), "1 2 "},
        {rooms->where("group", "=", 0), "3 4 "},
        {rooms->where("group", "<=", 6), "3 4 "},
        {rooms->where("group", "is", 7), ""},
        {rooms->where("group", "in", 7), ""},
        {rooms->where("size", ">=", 12.0), "2 3 "},
        {rooms->where("name", "=", "b"), "2 "},
        {rooms->where("name", ">", "b"), "1 3 4 "},
        {rooms->where("name", Operator::LessThan, "b"), "1 3 4 "},
        {rooms->where("name", Operator::In, "a, b"), "1 4 "},
        {rooms->where("name", Operator::NotIn, "a,b"), "3 4 "},
        {rooms->whereIn("size", {12, "25"}), "2 3 "},
        {rooms->whereOr(either), "3 1 2 "},
        {rooms->where("group", "=", 7)->where("name", "=", "b"), "2 "},
    };
    for (auto& [result, wanted] : cases) EXPECT_EQ(keys(result), wanted);
    // where() refuses a text for this column of numbers, whereas firstWhere below accepts it.
    EXPECT_THROW(rooms->where("group", "=", "7"), GameError);

    EXPECT_EQ(rooms->sort("size", TypeTable::Order::Descending)[0]->id(), 3);
    // Sorted by size the rows are 1, 4, 2, 3, and both directions wrap around: after the largest
    // comes the smallest.
    EXPECT_EQ(rooms->next(rooms->row(3).get(), "size"), rooms->row(1));
    EXPECT_EQ(rooms->prev(rooms->row(1).get(), "size"), rooms->row(3));
    EXPECT_EQ(rooms->max("size"), 25);
    // An empty table has no largest value and answers -9999.
    EXPECT_EQ(TypeTable::make("none")->max("size"), -9999);
    EXPECT_EQ(rooms->firstWhere("group", "7")->id(), 1);

    int counts[5] = {};
    for (int i = 0; i < 1000; ++i) ++counts[rooms->weightedRandom("weight")->id()];
    EXPECT_EQ(counts[1] + counts[4], 0);
    // Weights 3 and 1 give row 2 three quarters of 1000 draws. The spread is about 14, so a margin
    // of 80 hardly ever fails by chance. Rows of weight 0 are not drawn.
    EXPECT_NEAR(counts[2], 750, 80);
    EXPECT_EQ(rooms->where("weight", "=", 0)->weightedRandom("weight"), nullptr);
}

TEST_F(DefinitionTables, rowsOutliveTheirTable) {
    TypeRowPtr row = TypeTable::make("rooms", {{"1", Map{}}, {"2", Map{}}})->where("id", "=", 2)->first();
    // The filtered table holds row 2 alone, so reaching row 1 proves that the row still belongs to
    // the full table, although both tables were temporaries.
    EXPECT_EQ(row->next()->id(), 1);
    EXPECT_EQ(row->table()->name(), "rooms");
}

TEST_F(DefinitionTables, registry) {
    TypeSelect& all = TypeSelect::Singleton();
    all.append("early", {{"1", Map{}}});
    // Appending before anything was registered makes no table, while "late" below does become one.
    // With no table even a key that is not a number gives null; in a table that exists it throws.
    EXPECT_EQ(TypeSelect::Select("early", "one"), nullptr);
    table("rooms", R"({"12": {}})");
    table("prefabs", "{}");
    table("rooms", R"({"12": {"new": 1}})");
    all.append("late", {{"1", Map{}}});
    // Registering rooms a second time replaced its rows but kept its place in front.
    EXPECT_THAT(all.tableList(), ElementsAre("rooms", "prefabs", "late"));
    EXPECT_EQ(TypeSelect::Select("rooms", "12"), TypeSelect::Select("rooms", 12));
    EXPECT_THROW(TypeSelect::Select("rooms", "twelve"), GameError);

    // A key reads as table, row and column, and what follows the column is ignored. A value that
    // is not text leaves the column null, and keys without a matching row or column are passed
    // over.
    all.loadTranslations({{"rooms.12.name.x", "Zimmer"}, {"rooms.12.new", 5}, {"rooms.13.name", ""}, {"rooms", ""}});
    EXPECT_EQ(TypeSelect::Select("rooms", 12)->getString("name"), "Zimmer");
    EXPECT_EQ(*TypeSelect::Select("rooms", 12)->find("new"), Value());
}

TEST_F(DefinitionTables, overrides) {
    TypeRowPtr row = table("rooms", R"({"1": {"cost": 5, "size": 1}})")->row(1);
    auto change = [](const char* json) { return Json::read(json); };
    TypeSelect::SetOverrides(change(R"({"rooms": {"1": {"cost": 6, "extra": 1}, "2": {"cost": 1}}, "none": 5})"));
    EXPECT_EQ(row->getInt("cost"), 6);
    // New overrides first take back the former ones, so cost returns from 6 to 5. The column extra
    // had no earlier value to return to and stays.
    TypeSelect::SetOverrides(change(R"({"rooms": {"1": {"size": 2}}})"));
    EXPECT_EQ(row->getInt("cost"), 5);
    EXPECT_EQ(row->getInt("size"), 2);
    EXPECT_EQ(row->getInt("extra"), 1);
    // The values of the server are kept apart from the overrides, with the key added as a text id.
    EXPECT_EQ(Value(row->received()), Value(Map{{"cost", 5}, {"size", 1}, {"id", "1"}}));

    // A table that came in the meantime keeps its own values.
    row = table("rooms", R"({"1": {"size": 9}})")->row(1);
    TypeSelect::SetOverrides(nullptr);
    EXPECT_EQ(row->getInt("size"), 9);

    TypeSelect::SetMultiOverrides(
        {change(R"({"rooms": {"1": {"size": 3}}})"), change(R"({"rooms": {"1": {"size": 4}}})")});
    // When several overrides set the same column, the first in the list wins.
    EXPECT_EQ(row->getInt("size"), 3);
}

TEST_F(DefinitionTables, sharedBetweenWorlds) {
    table("rooms", R"({"1": {}})");
    World player;
    // The tables were registered in world; sharing makes them visible from inside player too.
    TypeSelect::share(world, player);
    World::Enter other(player);
    EXPECT_TRUE(TypeSelect::Exists("rooms"));
}

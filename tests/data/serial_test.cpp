#include <gmock/gmock.h>

#include "base/life/guard.hpp"
#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "data/serial/byte_builder.hpp"
#include "data/serial/json_container.hpp"
#include "data/serial/tabulon_json.hpp"
#include "data/serial/utils_serialization.hpp"
#include "tests/support/print.hpp"

using testing::ElementsAre;
using namespace UtilsSerialization;

namespace {
enum class Rank { Low, High };
const EnumNames<Rank> rankNames("Rank", {{"Low", Rank::Low}, {"High", Rank::High}});

struct Leader : ISerialized {
    std::string name = "nobody";
    int score = 0;
    Map Serialize() const override { return {{"name", name}, {"score", score}}; }
    void Deserialize(const Map& map) override {
        name = GetValueForKey<std::string>(map, "name", "unnamed");
        score = GetValueForKey<int>(map, "score");
    }
};
}  // namespace

TEST(Serialization, records) {
    World world;
    World::Enter inside(world);
    const Map map = {{"count", "12"},
                     {"none", nullptr},
                     {"flag", "true"},
                     {"rank", "hIGH"},
                     {"list", "[1,\"2\",3.5]"},
                     {"map", Map{{"7", "x"}}},
                     {"leader", "{\"name\":\"Ada\",\"score\":\"5\"}"},
                     {"leaders", List{Map{{"score", 1}}, Map{}}}};
    EXPECT_EQ(GetValueForKey<int>(map, "count"), 12);
    EXPECT_EQ(GetValueForKey<int>(map, "none", 3), 3);
    EXPECT_EQ(GetValueForKey<int>(map, "missing", 4), 4);
    EXPECT_TRUE(GetValueForKey<bool>(map, "flag"));
    EXPECT_EQ(GetValueForKey<Rank>(map, "rank"), Rank::High);
    EXPECT_THROW(GetValueForKey<int>(map, "rank"), GameError);
    EXPECT_THROW(GetValueForKey<Rank>(map, "flag"), GameError);
    EXPECT_THAT(DeserializeList<int>(map, "list"), ElementsAre(1, 2, 4));
    EXPECT_THAT((DeserializeDictionary<int, Text>(map, "map")), ElementsAre(std::pair(7, Text("x"))));
    EXPECT_THROW(DeserializeList<int>(map, "count"), GameError);
    EXPECT_EQ(GetSerializedObject<Leader>(map, "leader").score, 5);
    EXPECT_EQ(GetSerializedObject<Leader>(map, "missing").name, "nobody");
    auto leaders = GetSerializedObjectList<Leader>(map, "leaders");
    EXPECT_EQ(Value(SerializeObjectList(leaders)),
              Value(List{Map{{"name", "unnamed"}, {"score", 1}}, Map{{"name", "unnamed"}, {"score", 0}}}));
    EXPECT_EQ(DeserializeVec2({{"x", "2"}}), Vec2(2, 0));

    Log::setQuiet(true);
    EXPECT_EQ(SerializeColour({1, 0.5f, 0, 1}), "#ff8000ff");
    EXPECT_EQ(DeserializeRGBColour("#ff8000ff"), Colour::unpack(0xff0080ff));
    EXPECT_EQ(DeserializeRGBColour("reddish"), Colour::white);
}

TEST(Serialization, jsonContainer) {
    JSONContainer root(R"({"list": [1, {"a": 2}], "plain": 5})");
    EXPECT_EQ(root.numberOfElements(), 2);
    EXPECT_EQ(root["list"][1].getValue("a"), Value(2));
    EXPECT_EQ(root.getValue(size_t{0}), Value());
    EXPECT_EQ(root["list"].getValue("a"), Value());
    EXPECT_THROW(root.getValue("b"), GameError);
    EXPECT_THROW(root["plain"], GameError);
    EXPECT_EQ(JSONContainer("no json").numberOfElements(), 0);
}

TEST(Serialization, tabulonJson) {
    auto root = TabulonJSON::Make(R"([1, {"a": 2, "b": [true]}])", nullptr);
    TabulonJSON& object = (*root)[1];
    EXPECT_EQ(object["a"].parent(), &object);
    EXPECT_EQ((*root)[0].getValueInParent("a"), nullptr);
    EXPECT_EQ(object["b"][0].getValueInParent("a"), &object["a"]);
    EXPECT_EQ(object["a"].getValueInParent("a"), &object["a"]);
    EXPECT_THROW((*root)[2], GameError);
    EXPECT_THROW(object["c"], GameError);
    EXPECT_THROW(root->setAtIndex(5, "1"), GameError);
    object.setAtIndex("new", "c");
    root->setAtIndex(List{}, 0);
    EXPECT_EQ(root->value(), Json::read(R"([[], {"a": 2, "b": [true], "c": "new"}])"));
    EXPECT_EQ(root->raw()[0], Value(1));
    EXPECT_TRUE(TabulonJSON::Make("no json", nullptr)->isObject());

    World world;
    World::Enter inside(world);
    auto price = TabulonJSON::Make(R"({"price": {"$zml": "1"}})", nullptr);
    EXPECT_EQ((*price)["price"]["anything"].value(), Value(1.0));
}

TEST(Serialization, bytes) {
    ByteBuilder::ByteWriter writer, head;
    head.queue(1);
    head.queue(1.0f);
    EXPECT_EQ(head.data(), std::string("\1\0\0\0\0\0\x80\x3f", 8));
    writer.queue(head);
    writer.queue("room");
    writer.queue(uint16_t{0xabcd});
    writer.queue(std::array{1.0f, -2.0f, 3.0f});
    writer.queue(true);

    ByteBuilder::ByteReader reader(writer.data());
    EXPECT_EQ(reader.peakInt(), 1);
    EXPECT_EQ(reader.popInt(), 1);
    EXPECT_EQ(reader.popFloat(), 1);
    EXPECT_EQ(reader.popString(), "room");
    EXPECT_EQ(reader.popUInt16(), 0xabcd);
    EXPECT_THAT(reader.popVector<3>(), ElementsAre(1, -2, 3));
    EXPECT_TRUE(reader.isComplete());
    EXPECT_TRUE(reader.popBool());
    EXPECT_THROW(reader.popByte(), GameError);
}

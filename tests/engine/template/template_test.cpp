/*
 * Reads templates from JSON kept in memory, copies them into objects and checks that fields,
 * references and bindings arrive. Lamp is a component with one field of each kind that matters
 * here, registered under the names the JSON uses. Good templates are found by name in the folder;
 * faulty ones are read straight from a string, and what was logged about them is compared.
 */
#include <gtest/gtest.h>

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "engine/files/files.hpp"
#include "engine/files/memory_folder.hpp"
#include "engine/scene/scene.hpp"
#include "engine/template/binding.hpp"
#include "engine/template/template.hpp"

namespace {
// JSON reaches this class through the names registered in info. The counter lit is not among them,
// so it changes by light alone and shows which lamp a binding has called.
class Lamp : public Component {
    REGISTERED_CLASS
public:
    Text label;
    float glow = 0.5f;
    Ref<Object> shade;
    std::vector<Ref<Lamp>> row;
    Bindings tap;
    int lit = 0;

    void light(int amount) { lit += amount; }
    void press() { call(tap); }
};
const ClassInfo Lamp::info("Lamp", &Component::info, makes<Lamp>(),
                           {field("label", &Lamp::label), field("glow", &Lamp::glow), field("shade", &Lamp::shade),
                            field("row", &Lamp::row), field("tap", &Lamp::tap)},
                           {method("light", &Lamp::light)});

class Templates : public testing::Test {
protected:
    Templates() {
        Log::setQuiet(true);
        Log::onLine().add([this](LogKind, std::string_view line) { log += std::string(line) + "\n"; });
        // The knob in lamp.json calls light(2) on "lamp", the root of its own file. In hall.json
        // that root is named "left" or "right", yet the binding must still find it. The right lamp
        // points its shade at its knob and overrides that knob's tap with the short form, which
        // names a method and no object. circle.json extends itself.
        auto folder = std::make_unique<MemoryFolder>();
        folder->write("templates/lamp.json",
                      R"({"name": "lamp", "size": [40, 80], "Lamp": {"label": "plain", "shade": "shade"},
                          "children": [{"name": "shade"}, {"name": "knob", "Lamp": {"tap": ["lamp", "light", 2]}}]})");
        folder->write("templates/hall.json",
                      R"({"name": "hall", "Lamp": {"row": ["left", "right"]}, "children": [
                          {"name": "left", "extends": "lamp", "at": [5, 6], "Lamp": {"label": "L"}},
                          {"name": "right", "extends": "lamp", "Lamp": {"shade": "knob"},
                           "override": {"knob": {"Lamp": {"tap": "light"}}}}]})");
        folder->write("templates/circle.json", R"({"extends": "circle"})");
        Files::useResources(std::move(folder));
    }

    World world;
    World::Enter entered{world};
    std::string log;
};
}  // namespace

// Names are looked up within the copy and the nested template they belong to. Both halves of the
// hall have a shade and a knob, and a second copy of the hall must refer to its own lamps, not to
// those of the first.
TEST_F(Templates, NestedTemplatesKeepTheirOwnReferences) {
    Object& hall = Template::find("hall")->copy();
    Object& again = Template::find("hall")->copy();
    EXPECT_EQ(hall.name(), "hall(Clone)");
    Lamp* left = hall.child("left")->get<Lamp>();
    Lamp* right = hall.child("right")->get<Lamp>();
    EXPECT_EQ(left->label, "L");
    EXPECT_EQ(right->label, "plain");
    EXPECT_EQ(left->object().size(), (Vec2{40, 80}));
    EXPECT_EQ(left->object().anchoredPosition(), (Vec2{5, 6}));
    EXPECT_EQ(left->shade, hall.child("left/shade"));
    EXPECT_EQ(right->shade, hall.child("right/knob")) << "each has a knob, and means its own";
    EXPECT_EQ(hall.get<Lamp>()->row[1], right);
    EXPECT_EQ(again.get<Lamp>()->row[1], again.child("right")->get<Lamp>());

    // The left knob adds its 2 to the left lamp, though the file it comes from calls that object
    // "lamp".
    hall.child("left/knob")->get<Lamp>()->press();
    EXPECT_EQ(left->lit, 2);
    EXPECT_EQ(right->lit, 0);
    EXPECT_EQ(log, "");
}

// Each text has one fault and, beside it, a label that is right. The template must still be made
// and its label read, while the log says where the fault is.
TEST_F(Templates, AFaultNamesFileObjectAndFieldAndTheRestLoads) {
    struct Case {
        const char* json;
        const char* said;
    } cases[] = {
        {R"({"name": "x", "Lantern": {}, "Lamp": {"label": "ok"}})",
         "template t, object x, Lantern: there is no such component"},
        {R"({"name": "x", "Lamp": {"wick": 1, "label": "ok"}})",
         "template t, object x, Lamp.wick: there is no such field"},
        {R"({"name": "x", "Lamp": {"glow": "much", "label": "ok"}})",
         "object x, Lamp.glow: wants a number, not a text \"much\""},
        {R"({"name": "x", "Lamp": {"shade": "gone", "label": "ok"}})",
         "object x, Lamp.shade: no object \"gone\" in this file"},
        {R"({"name": "x", "Lamp": {"tap": "dance", "label": "ok"}})",
         "object x, Lamp.tap: nothing here or above has dance"},
        {R"({"name": "x", "anchor": "middle", "Lamp": {"label": "ok"}})", "object x, place: no anchor \"middle\""},
        {R"({"name": "x", "extends": "nowhere", "Lamp": {"label": "ok"}})",
         "template t, nowhere: there is no such template"},
        {R"({"name": "x", "extends": "circle", "Lamp": {"label": "ok"}})", "files build on each other too deeply"},
        {R"({"name": "x", "children": [5], "Lamp": {"label": "ok"}})",
         "object x, children: each wants to be an object"},
    };
    for (const Case& one : cases) {
        // Emptied for each case, or a message from an earlier one could satisfy the search.
        log.clear();
        auto made = Template::read("t", one.json);
        ASSERT_TRUE(made) << one.json;
        EXPECT_NE(log.find(one.said), std::string::npos) << one.json << "\n" << log;
        EXPECT_EQ(made->copy().get<Lamp>()->label, "ok") << one.json;
    }
    // Text that breaks off is no JSON at all, so unlike the cases above it gives no template.
    EXPECT_FALSE(Template::read("t", R"({"name": )"));
    EXPECT_FALSE(Template::find("../secret"));
}

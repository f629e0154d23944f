#include <gtest/gtest.h>

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "base/value/json.hpp"
#include "engine/draw/image.hpp"
#include "engine/draw/renderer.hpp"
#include "engine/files/desktop_folder.hpp"
#include "engine/files/files.hpp"
#include "engine/particles/particles.hpp"
#include "engine/platform/profile.hpp"
#include "engine/puppet/animator.hpp"
#include "engine/puppet/puppet.hpp"
#include "engine/run/frame_loop.hpp"
#include "engine/scene/scene.hpp"
#include "engine/sound/sound.hpp"
#include "engine/template/template.hpp"
#include "engine/text/label.hpp"

// Content also comes in packs, which may be damaged or made by anybody. Here every value of each kind of file is
// replaced by what it should never be, and the file is then used. The game must live on; sanitizers do the checking.

namespace {
struct Kind {
    const char* name;
    const char* file;
    const char* json;  // none: the game's own file
    void (*use)();

    friend void PrintTo(const Kind& kind, std::ostream* out) { *out << kind.name; }
};

template <class T>
T& make() {
    return Object::make("object").add<T>();
}

const Kind kinds[] = {
    {"particles", "particles/fireflies.json", nullptr, [] { make<Particles>().setEffect("fireflies"); }},
    {"animation", "animations/waiting.json", nullptr, [] { make<Animator>().play(AnimationClip::find("waiting")); }},
    {"animator", "animators/book.json", R"({"start": "shut", "any": [{"when": "Shut", "to": "shut"}], "states": {
        "shut": {"clip": "waiting", "next": [{"when": {"pages": [">", 3]}, "to": "open"}]}, "open": {"next": [{"to": "shut"}]}}})",
     [] {
         auto& animator = make<Animator>();
         animator.setRules("book");
         animator.setInteger("pages", 4);
         animator.trigger("Shut");
     }},
    {"puppet", "puppets/owl.json", R"({"mix": 0.2, "blinks": [0.1, 0.2], "soft": {"head": 0.5}, "clips": {
        "idle": {"length": 0.1, "joints": {"body": {"turn": [[0, 0], [0.1, 10]], "move": [[0, 1, 2]], "scale": [[0, 1, 1]]}},
                 "events": [[0.05, "hoot"]]}, "blink": {"length": 0.1, "joints": {"head": {"alpha": [[0, 1]]}}}, "rest": "idle"}})",
     [] { make<Puppet>().setPuppet("owl"); }},
    {"rig", "puppets/cat.rig.json",
     R"({"size": [100, 200], "joints": [{"name": "body", "parent": -1, "pivot": [50, 200]},
        {"name": "head", "parent": 0, "pivot": [50, 100]}], "parts": [{"joint": 1, "picture": "one"}]})",
     [] { make<Puppet>().setPuppet("cat"); }},
    {"styles", "text/styles.json", nullptr, [] { make<Label>().setStyle("shout"); }},
    {"faces", "fonts/glyphs.json", R"({"page": {"file": "fonts/page", "width": 32, "height": 32}, "size": 48, "faces": {
        "text": {"fallback": "text", "ascent": 36, "descent": -12, "lineGap": 1, "capHeight": 16, "swap": [65, 66],
                 "glyphs": [65, 0, 0, 32, 32, -8, -24, 16, 0, 0, 66, 0, 0, 9, 9, 1, 1, 16, 0, 1], "kerningColumns": 2, "kerning": [1, 2]}}})",
     [] { make<Label>().setText("AB <u>BA</u>"); }},
    {"atlas", "art/atlas.json", R"({"pages": [{"file": "art/page", "width": 64, "height": 64}], "pictures": {"one":
        {"page": 0, "x": 1, "y": 2, "w": 30, "h": 40, "scale": 2, "size": [20, 30], "at": [2, 3], "slice": [4, 5, 6, 7], "tint": true}}})",
     [] {
         auto& image = make<Image>();
         image.setPicture("one");
         image.sprite()->pixels();
         image.setMode(Image::Mode::Tiled);
         make<Image>().setPicture("one");
     }},
    {"mixer", "sound/mixer.json", nullptr,
     [] {
         Sound::current().mixer().transitionTo("VoicesCalled", 0.01);
         Sound::current().mixer().setNumber("MusicPitch", 2);
         Sound::current().play("effects/tap");
     }},
    {"profiles", "profiles/devices.json", nullptr,
     [] {
         for (const std::string& name : PlatformProfile::names()) PlatformProfile::use(name);
     }},
    {"template", "templates/box.json",
     R"({"name": "box", "anchor": "stretch", "inset": [1, 2, 3, 4], "size": [500, 400],
        "pivot": [0, 1], "at": [1, 2], "rotation": 10, "scale": 2, "active": true, "layer": 1, "Grid": {"_cell": [9, 9], "_columns": 2, "_spacing": [1, 1],
        "_padding": [1, 2, 3, 4]}, "Mask": {"_radius": 3, "_shape": "Rounded"}, "children": [
        {"name": "row", "id": "first", "extends": "row", "Row": {"_spacing": 4, "_sizeWidth": true, "_expandWidth": true},
         "LayoutElement": {"_preferred": [40, 50], "_flexible": [1, 1]}, "override": {"text": {"Label": {"_text": "a"}}}},
        {"name": "field", "Image": {"_sprite": "one", "_colour": "#fff", "_fill": "Around", "_fillAmount": 0.3}, "Slider":
         {"_value": 0.4, "_least": -1, "_most": 3, "_handle": "first"}, "CanvasGroup": {"_colour": "#fff8"}}]})",
     [] {
         if (auto box = Template::find("box")) box->copy();
     }},
};

// How many values there are in all, and the same file with one of them replaced.
int count(const Value& value) {
    int all = 1;
    if (const Map* map = value.ifMap())
        for (auto& [key, inner] : *map) all += count(inner);
    if (const List* list = value.ifList())
        for (const Value& inner : *list) all += count(inner);
    return all;
}
Value replaced(const Value& value, int& at, const Value& by) {
    if (at-- == 0) return by;
    if (const Map* map = value.ifMap()) {
        Map copy;
        for (auto& [key, inner] : *map) copy.set(key, replaced(inner, at, by));
        return copy;
    }
    if (const List* list = value.ifList()) {
        List copy;
        for (const Value& inner : *list) copy.add(replaced(inner, at, by));
        return copy;
    }
    return value;
}

class Damage : public testing::TestWithParam<Kind> {
protected:
    static void use(const std::string& text) {
        World world;
        World::Enter entered(world);
        Log::setQuiet(true);
        Clock::current().useFake();
        Clock::current().setSecondsPerFrame(0.1);
        DesktopFolder content("content");
        for (const char* file : {"animations/waiting.json", "sound/mixer.json", "text/styles.json"})
            Files::resources().write(file, content.read(file).value_or(""));
        Files::resources().write("puppets/owl.rig.json", R"({"size": [9, 9], "joints": [{"name": "body", "parent": -1,
            "pivot": [5, 9]}, {"name": "head", "parent": 0, "pivot": [5, 9]}], "parts": []})");
        Files::resources().write("puppets/cat.json", R"({"soft": {"head": 1}, "clips": {"idle": {"length": 1}}})");
        Files::resources().write("templates/row.json",
                                 R"({"name": "row", "children": [{"name": "text", "Label": {}}]})");
        Files::resources().write(GetParam().file, text);
        Renderer::Options options;
        options.target = Renderer::Target::Nowhere;
        auto renderer = Renderer::open(options);
        guard("using it", GetParam().use);
        FrameLoop::current().steps(4);
    }
};
}  // namespace

TEST_P(Damage, NoValueHarms) {
    std::string text = GetParam().json ? GetParam().json : DesktopFolder("content").read(GetParam().file).value_or("");
    Value whole = Json::read(text);
    ASSERT_FALSE(whole.none());
    use(text);
    use(text.substr(0, text.size() / 2));
    const Value never[] = {{}, -1, 1e30, "x", List{}, List{-1, "y", 1e30, {}}, Map{{"name", "x"}}};
    int all = count(whole), step = 1 + all / 60;
    for (int i = 0; i < all; i += step)
        for (const Value& by : never) {
            int at = i;
            std::string changed = Json::write(replaced(whole, at, by));
            SCOPED_TRACE(changed);
            use(changed);
        }
}
INSTANTIATE_TEST_SUITE_P(Kinds, Damage, testing::ValuesIn(kinds),
                         [](const testing::TestParamInfo<Kind>& kind) { return std::string(kind.param.name); });

#include <gtest/gtest.h>

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/time/random.hpp"
#include "base/value/json.hpp"
#include "engine/draw/renderer.hpp"
#include "engine/files/files.hpp"
#include "engine/input/pointer_events.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/packs/pack_load.hpp"
#include "engine/particles/particles.hpp"
#include "engine/platform/profile.hpp"
#include "engine/puppet/animator.hpp"
#include "engine/puppet/puppet.hpp"
#include "engine/sound/sound.hpp"
#include "engine/template/template.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/canvas.hpp"
#include "engine/ui/dropdown.hpp"
#include "engine/ui/input_field.hpp"
#include "engine/ui/scratch_surface.hpp"
#include "engine/ui/scroll_view.hpp"
#include "engine/ui/slider.hpp"
#include "tests/support/robot.hpp"

// Everything that can call back is on the screen at once, and each of its calls may end anything: the object it comes
// from, its neighbours, the dialog, the whole scene. Sanitizers do the checking.

namespace {
constexpr const char* dialog = R"({"name": "dialog", "size": [1800, 1000], "Image": {}, "Fuse": {}, "children": [
    {"name": "button", "at": [-700, 300], "Image": {}, "Button": {}, "PointerEvents": {}, "Fuse": {}},
    {"name": "toggle", "at": [-500, 300], "Image": {}, "Toggle": {"_whenOn": "light"}, "Fuse": {}, "children": [
        {"name": "light", "Image": {"_takesTaps": false}}]},
    {"name": "slider", "at": [-300, 300], "Image": {}, "Slider": {"_handle": "handle"}, "Fuse": {}, "children": [
        {"name": "handle", "Image": {"_takesTaps": false}}]},
    {"name": "field", "at": [-100, 300], "Image": {}, "InputField": {"_label": "typed"}, "Fuse": {}, "children": [
        {"name": "typed", "Label": {"_takesTaps": false}}]},
    {"name": "dropdown", "at": [100, 300], "Image": {}, "Dropdown": {"_choices": ["a", "b"], "_list": "list",
        "_item": "item"}, "Fuse": {}, "children": [{"name": "list", "at": [0, -90], "Canvas": {"_order": 5}, "Column": {},
            "children": [{"name": "item", "size": [90, 40], "Image": {}, "Button": {}}]}]},
    {"name": "scratch", "at": [300, 300], "Image": {"_sprite": "none"}, "ScratchSurface": {"_enough": 0.3}, "Fuse": {}},
    {"name": "list", "at": [-600, -100], "size": [300, 300], "Image": {}, "Mask": {}, "ScrollView": {"_content": "rows"},
        "Fuse": {}, "children": [{"name": "rows", "size": [300, 900], "Column": {}, "FitContent": {"_width": false},
            "children": [{"name": "row", "Image": {}, "Button": {}, "Fuse": {}}, {"name": "row", "Image": {}, "Fuse": {}}]}]},
    {"name": "pages", "at": [-200, -100], "size": [300, 300], "Image": {}, "PageView": {"_content": "book",
        "_horizontal": true, "_vertical": false}, "Fuse": {}, "children": [{"name": "book", "size": [900, 300], "children": [
            {"name": "one", "at": [-300, 0], "Image": {}}, {"name": "two", "Image": {}, "Fuse": {}}]}]},
    {"name": "owl", "at": [300, -100], "Puppet": {"_puppet": "owl"}, "Fuse": {}},
    {"name": "sparks", "at": [500, -100], "Particles": {"_effect": "sparks"}, "Fuse": {}},
    {"name": "text", "at": [700, -100], "Label": {"_text": "words"}, "Fuse": {}},
    {"name": "clip", "at": [700, 100], "Image": {}, "Animator": {}, "Fuse": {}}]})";

// Lights everything on its object, and goes off when it is called, at times.
class Fuse : public Component {
    REGISTERED_CLASS
public:
    static inline double chance = 0;
    static inline int burnt = 0;

    static void burn(const Ref<Object>& at) {
        if (!at || !Random::current().percent(chance)) return;
        ++burnt;
        Object* above = at->parent();
        switch (Random::current().integer(0, 10)) {
            case 0:
            case 1:
                return at->destroy();
            case 2:
                return at->destroyNow();
            case 3:
                return at->destroyChildren();
            case 4:
                return above->childAt(0)->destroy();
            case 5:
                return above->childAt(above->childCount() - 1)->destroyNow();
            case 6:
                return at->setActive(false);
            case 7:
                return at->setParent(nullptr, Placement::KeepWorld);
            case 8: {
                auto components = at->components();
                return components[static_cast<size_t>(Random::current().integer(0, std::ssize(components)))]
                    ->destroyNow();
            }
            default:
                if (Object* all = Scene::current().find("dialog(Clone)")) all->destroy();
                if (Random::current().percent(30)) Scene::current().load("again");
        }
    }

private:
    template <class... Args>
    void wire(Event<Args...>& event) {
        event.add([here = Ref<Object>(&object())](Args...) { burn(here); });
    }
    template <class T, class... Events>
    void wireAll(Events T::*... events) {
        if (T* part = object().get<T>()) (wire(part->*events), ...);
    }
    Action call() {
        return [here = Ref<Object>(&object())] { burn(here); };
    }
    void onCreated() override {
        wireAll(&Button::onTap);
        wireAll(&Toggle::onChange);
        wireAll(&Slider::onChange);
        wireAll(&InputField::onChange, &InputField::onEndEdit, &InputField::onSubmit);
        wireAll(&Dropdown::onChange);
        wireAll(&ScratchSurface::onProgress, &ScratchSurface::onComplete);
        wireAll(&ScrollView::onMoved);
        wireAll(&PageView::onCentred, &PageView::onSettled);
        wireAll(&Puppet::onComplete, &Puppet::onEvent, &Puppet::onPosed);
        wireAll(&Particles::onEnd);
        wireAll(&Label::onGlyphsMade);
        if (auto* events = object().get<PointerEvents>())
            for (int kind = 0; kind < 7; ++kind) wire(events->on(static_cast<PointerEvents::Kind>(kind)));
        burn(&object());
    }
    void onEnabled() override { burn(&object()); }
    void onStarted() override {
        Ref<Object> here = &object();
        tween::moveBy(here, {20, 5}, 0.2).loops(4, Loop::Yoyo).onUpdate(call()).onComplete(call()).onKill(call());
        Sequence(here.get())
            .append(tween::fadeTo(here, 0.5f, 0.1))
            .call(call())
            .append(tween::scaleTo(here, 1.1f, 0.3));
        afterSeconds(0.2, call());
        endOfFrame(call());
        if (auto* animator = object().get<Animator>()) animator->play(flip, call());
        SoundOptions sound;
        sound.onEnd = call();
        Sound::current().play("none", sound);
        burn(here);
    }
    void onFrame() override {
        if (Random::current().percent(2)) burn(&object());
    }
    void onDisabled() override { burn(&object()); }
    void onDestroyed() override { burn(&object()); }

    static inline const AnimationClipPtr flip = AnimationClip::read(
        "flip", Json::read(R"({"length": 0.3, "tracks": {"": {"rotation": [[0, 0], [0.3, 90]]}}})"));
};
const ClassInfo Fuse::info("Fuse", &Component::info, makes<Fuse>());
}  // namespace

TEST(Ends, EveryCallMayEndAnything) {
    for (uint64_t seed = 1; seed <= 100; ++seed) {
        SCOPED_TRACE(seed);
        World world;
        World::Enter entered(world);
        Log::setQuiet(true);
        Random::current().seed(seed);
        Fuse::chance = static_cast<double>(seed % 4 * 2);
        PlatformProfile::current().width = 1920;
        PlatformProfile::current().height = 1080;
        Files::resources().write("puppets/owl.rig.json", R"({"size": [100, 200], "joints": [
            {"name": "body", "parent": -1, "pivot": [50, 200]}], "parts": []})");
        Files::resources().write("puppets/owl.json", R"({"soft": {}, "clips": {"idle": {"length": 0.2,
            "joints": {"body": {"turn": [[0, 0], [0.2, 10]]}}, "events": [[0.1, "hoot"]]}}})");
        Files::resources().write("particles/sparks.json", R"({"burst": 5, "life": 0.2})");
        // Packs bring dialogs, late; one of them never comes.
        Files::resources().write("packs/forest.pack", PackArchive::make({{"dialog.json", dialog}}));

        Renderer::Options options;
        options.target = Renderer::Target::Nowhere;
        auto renderer = Renderer::open(options);
        Robot robot;
        auto fill = [] {
            Object::make("Canvas").add<CanvasScaler>();
            for (const char* name : {"forest", "nowhere"})
                PackLoad::start(name)->whenEnded(
                    [under = Ref<Object>(Scene::current().find("Canvas"))](PackLoad& load) {
                        if (!load.ready() || !under) return;
                        auto made = Template::read("dialog", load.pack()->read("dialog").value_or("{}"));
                        Ref<Object> copy = &made->copy(under.get());
                        Fuse::burn(copy);
                    });
        };
        Scene::current().onBuild.add([&](const Text&) { fill(); });
        fill();
        robot.run(0.05);
        for (int i = 0; i < 20; ++i) {
            std::vector<Graphic*> all = Scene::current().findComponents<Graphic>();
            if (all.empty()) break;
            Object& met = all[static_cast<size_t>(Random::current().integer(0, std::ssize(all)))]->object();
            Vec2 point = met.worldPosition();
            if (i % 2 == 0)
                robot.tapAt(point);
            else
                robot.dragFrom(point, {static_cast<float>(Random::current().number(-200, 200)), 60}, 0.1);
            robot.type("x");
            if (i % 5 == 0) robot.press(Key::Enter);
        }
        EXPECT_TRUE(Fuse::chance > 0 || Scene::current().find("scratch")) << "nothing ends by itself";

        Fuse::chance = 0;
        robot.run(0.1);  // another scene may have been asked for
        for (Object* left : Scene::current().root().children()) left->destroy();
        robot.run(0.1);
        EXPECT_EQ(Scene::current().objectCount(), 1u);
        EXPECT_EQ(Tweens::current().count(), 0u);
    }
    EXPECT_GT(Fuse::burnt, 100);
}

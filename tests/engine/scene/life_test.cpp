#include <gtest/gtest.h>

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "engine/scene/scene.hpp"

// Objects destroyed in every odd place, and the order of their steps. Sanitizers do half of the checking.

namespace {
class Probe : public Component {
    REGISTERED_CLASS
public:
    static inline std::string told;  // what happened, in order
    static inline std::function<void(Probe&, std::string_view)> onStep;

    Ref<Probe> friendOfMine;
    int number = 0;

private:
    void tell(std::string_view step) {
        told += object().name().string() + "." + std::string(step) + " ";
        if (onStep) onStep(*this, step);
    }
    void onCreated() override { tell("created"); }
    void onEnabled() override { tell("enabled"); }
    void onStarted() override { tell("started"); }
    void onFrame() override { tell("frame"); }
    void onDisabled() override { tell("disabled"); }
    void onDestroyed() override { tell("destroyed"); }
};
const ClassInfo Probe::info("Probe", &Component::info, makes<Probe>(),
                            {field("number", &Probe::number), field("friendOfMine", &Probe::friendOfMine)});

class ObjectLife : public testing::Test {
protected:
    ObjectLife() {
        Clock::current().useFake();
        Probe::told.clear();
        Probe::onStep = nullptr;
    }
    void frame() {
        Scene& scene = Scene::current();
        Clock::current().beginFrame();
        scene.loadRequested();
        scene.startNew();
        scene.runFrames();
        scene.runNextFrame();
        scene.runDestruction();
        scene.runEndOfFrame();
    }
    Probe& probe(const char* name, Object* parent = nullptr) { return Object::make(name, parent).add<Probe>(); }
    std::string take() { return std::exchange(Probe::told, {}); }

    World world;
    World::Enter entered{world};
};
}  // namespace

TEST_F(ObjectLife, StepsComeInOrder) {
    Probe& a = probe("a");
    frame();
    EXPECT_EQ(take(), "a.created a.enabled a.started a.frame ");
    a.object().setActive(false);
    frame();
    a.object().setActive(true);
    frame();
    EXPECT_EQ(take(), "a.disabled a.enabled a.frame ");
    a.object().destroy();
    a.object().destroy();
    EXPECT_EQ(take(), "");
    frame();
    EXPECT_EQ(take(), "a.disabled a.destroyed ");
}

TEST_F(ObjectLife, CopiesUnderAnInactiveParentSleep) {
    Object& shelf = Object::make("shelf");
    shelf.setActive(false);
    probe("a", &shelf);
    frame();
    EXPECT_EQ(take(), "");
    shelf.setActive(true);
    EXPECT_EQ(take(), "a.created a.enabled ");
}

TEST_F(ObjectLife, ACopyRefersToItself) {
    Object& card = Object::make("card");
    Probe& inside = probe("inside", &card);
    Probe& outside = probe("outside");
    Probe& first = card.add<Probe>();
    first.friendOfMine = &inside;
    inside.friendOfMine = &outside;
    inside.number = 5;
    bool whole = false;
    Probe::onStep = [&](Probe& made, std::string_view step) {
        if (step == "created" && made.object().name() == "copy") whole = made.object().child("inside")->get<Probe>();
    };
    Object& copy = card.copy(nullptr, "copy");
    Probe* copied = copy.child("inside")->get<Probe>();
    EXPECT_TRUE(whole);
    EXPECT_EQ(copy.get<Probe>()->friendOfMine, copied);
    EXPECT_EQ(copied->friendOfMine, &outside);
    EXPECT_EQ(copied->number, 5);
}

TEST_F(ObjectLife, DyingObjectsAreGoneForEverybodyAtOnce) {
    Probe& a = probe("a");
    Probe& child = probe("child", &a.object());
    Ref<Probe> ref = &child;
    a.object().destroy();
    EXPECT_FALSE(ref);
    EXPECT_TRUE(ref.assigned());
    EXPECT_EQ(Scene::current().find("child"), nullptr);
    EXPECT_EQ(Scene::current().findComponent<Probe>(), nullptr);
    EXPECT_EQ(child.object().name(), "child") << "still whole";
}

// One object destroys itself, its parent, its neighbour or everything, in each of its steps.
TEST_F(ObjectLife, DestroyingInEveryStep) {
    for (const char* when : {"created", "enabled", "started", "frame", "disabled", "destroyed"})
        for (int target = 0; target < 5; ++target) {
            Ref<Object> parent = &Object::make("parent");
            Probe::onStep = [&](Probe& me, std::string_view step) {
                if (step != when || me.object().name() != "b") return;
                if (target == 0) me.object().destroy();
                if (target == 1 && parent) parent->destroy();
                if (target == 2 && parent) parent->destroyChildren();
                if (target == 3) Scene::current().load("other");
                if (target == 4) me.object().destroyNow();
            };
            for (const char* name : {"a", "b", "c"}) {
                if (!parent) break;
                Object::make(name, parent.get()).add<Probe>();
            }
            frame();
            for (Object* child : parent ? parent->children() : std::vector<Object*>()) child->setActive(false);
            frame();
            for (Object* child : Scene::current().root().children()) child->destroy();
            frame();
            EXPECT_EQ(Scene::current().objectCount(), 1u) << when << target;
        }
}

TEST_F(ObjectLife, RoutinesWaitAndEndWithTheirComponent) {
    Probe& a = probe("a");
    Probe& b = probe("b");
    std::string order;
    a.nextFrame([&] { order += "next "; });
    a.endOfFrame([&] { order += "end "; });
    a.object().setActive(false);
    a.afterSeconds(0.1, [&] { order += "later "; });
    b.nextFrame([&] { order += "never "; });
    Routine stopped = a.nextFrame([&] { order += "never "; });
    stopped.stop();
    int left = 3;
    a.eachFrame([&] { return --left > 0; });
    b.object().destroy();
    for (int i = 0; i < 5; ++i) frame();
    EXPECT_EQ(order, "next end ");
    EXPECT_EQ(left, 0);
    for (int i = 0; i < 2; ++i) frame();
    EXPECT_EQ(order, "next end later ");
}

TEST_F(ObjectLife, AnotherSceneKeepsOnlySurvivors) {
    Probe& a = probe("a");
    probe("b");
    a.object().survive();
    std::string built;
    Scene::current().onBuild.add([&](const Text& name) { built += name.string(); });
    Scene::current().load("One");
    Scene::current().load("Two");
    frame();
    EXPECT_EQ(built, "Two");
    EXPECT_TRUE(Scene::current().find("a"));
    EXPECT_FALSE(Scene::current().find("b"));
}

TEST_F(ObjectLife, AnErrorEndsOnlyItsStep) {
    Log::setQuiet(true);
    std::string lines;
    Log::onLine().add([&](LogKind, std::string_view line) { lines += line; });
    probe("a");
    probe("b");
    Probe::onStep = [](Probe& me, std::string_view step) {
        if (step == "frame" && me.object().name() == "a") throw GameError("oh");
    };
    frame();
    EXPECT_NE(lines.find("oh"), std::string::npos);
    EXPECT_NE(take().find("b.frame"), std::string::npos);
}

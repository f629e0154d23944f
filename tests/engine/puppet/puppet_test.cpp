#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "engine/files/files.hpp"
#include "engine/puppet/joint_follower.hpp"
#include "engine/scene/scene.hpp"
#include "engine/template/template.hpp"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {
constexpr const char* rig = R"({"size": [100, 200], "joints": [
    {"name": "body", "parent": -1, "pivot": [50, 200]}, {"name": "head", "parent": 0, "pivot": [50, 100]}],
    "parts": []})";
constexpr const char* clips = R"({"mix": 0.2, "soft": {}, "clips": {
    "idle": {"length": 1, "joints": {"body": {"turn": [[0, 0], [0.5, 10], [1, 0]]}}, "events": [[0.5, "breath"]]},
    "wave": {"length": 0.5, "joints": {"head": {"turn": [[0, 0], [0.5, 90]]}, "body": {"move": [[0, 0, 0], [0.5, 0, 40]]}},
             "events": [[0, "up"], [0.25, "down"]]},
    "broken": {"length": 1, "joints": {"tail": {"turn": [[0, 0]]}}},
    "greet": "wave"}})";

class PuppetTest : public testing::Test {
protected:
    PuppetTest() {
        Log::setQuiet(true);
        Clock::current().useFake();
        Files::resources().write("puppets/owl.rig.json", rig);
        Files::resources().write("puppets/owl.json", clips);
        object.setSize({200, 400});  // twice the drawn size
        puppet.setPuppet("owl");
        puppet.onComplete.add([this](const Text& clip) { heard.push_back(clip.string() + "!"); });
        puppet.onEvent.add([this](const Text& event) { heard.push_back(event.string()); });
    }
    ~PuppetTest() override { Log::setQuiet(false); }
    std::vector<std::string> after(double seconds) {
        heard.clear();
        puppet.advance(seconds);
        return heard;
    }

    World world;
    World::Enter entered{world};
    Object& object = Object::make("owl");
    Puppet& puppet = object.add<Puppet>();
    std::vector<std::string> heard;
};
}  // namespace

TEST_F(PuppetTest, TellsEveryMomentOnceAndEveryEndOfARound) {
    EXPECT_EQ(puppet.clip(), "idle");  // what it was authored to play
    EXPECT_THAT(after(0.5), IsEmpty());
    EXPECT_THAT(after(0.1), ElementsAre("breath"));
    EXPECT_THAT(after(1.5), ElementsAre("idle!", "breath", "idle!"));

    puppet.play("wave");
    EXPECT_THAT(after(0.25), ElementsAre("up"));
    EXPECT_THAT(after(2), ElementsAre("down", "wave!"));
    EXPECT_THAT(after(2), IsEmpty());

    puppet.play("idle", true);
    puppet.playOnce("greet");
    EXPECT_THAT(after(0.6), ElementsAre("up", "down", "greet!"));
    EXPECT_EQ(puppet.clip(), "idle");
    EXPECT_NEAR(puppet.time(), 0.1, 1e-6);

    puppet.setClipSpeed(2);
    EXPECT_THAT(after(0.45), ElementsAre("breath", "idle!"));
}

TEST_F(PuppetTest, UnknownClipsCanBeCaughtAndBrokenOnesAreLeftOut) {
    EXPECT_THROW(puppet.play("dance"), GameError);
    EXPECT_EQ(puppet.clip(), "idle");
    EXPECT_FALSE(puppet.has("broken"));
    EXPECT_EQ(puppet.duration("greet"), 0.5);
    EXPECT_TRUE(puppet.has("empty"));
    puppet.setPuppet("nobody");
    EXPECT_THROW(puppet.play("idle"), GameError);
    puppet.advance(1);
}

TEST_F(PuppetTest, IsReadyInAHiddenDialog) {
    Object& dialog = Object::make("dialog");
    dialog.setActive(false);
    auto& hidden = *Template::read("owl", R"({"Puppet": {"_puppet": "owl"}})")->copy(&dialog).get<Puppet>();
    hidden.play("wave");
    dialog.setActive(true);
    EXPECT_EQ(hidden.clip(), "wave");
}

TEST_F(PuppetTest, PosesJointsAndPassesOverSoftly) {
    puppet.play("wave", false, 0);
    puppet.advance(0.5);
    // The head's pivot is raised with the body, and what was right of it is now above.
    Affine head = puppet.jointPlace(puppet.joint("head"));
    Vec2 pivot = head.apply(Vec2{50, 100}), side = head.apply(Vec2{60, 100});
    EXPECT_NEAR(pivot.x, 0, 1e-3);
    EXPECT_NEAR(pivot.y, 80, 1e-3);
    EXPECT_NEAR(side.x, 0, 1e-3);
    EXPECT_NEAR(side.y, 100, 1e-3);

    puppet.play("idle", true);
    float before = 80, farthest = 0;
    for (int i = 0; i < 30; ++i) {
        puppet.advance(0.01);
        float now = puppet.jointPlace(0).apply(Vec2{50, 100}).y;
        farthest = std::max(farthest, std::abs(now - before));
        before = now;
    }
    EXPECT_NEAR(before, 0, 4);
    EXPECT_LT(farthest, 8);
}

TEST_F(PuppetTest, ThingsHangOnJoints) {
    Object& label = Object::make("label", &object);
    label.setAnchoredPosition({20, 0});  // beside the head's pivot
    label.add<JointFollower>().follow(puppet, "head");
    puppet.play("wave", false, 0);
    puppet.advance(0.5);
    EXPECT_NEAR(label.anchoredPosition().x, 0, 1e-3);
    EXPECT_NEAR(label.anchoredPosition().y, 100, 1e-3);
    EXPECT_NEAR(label.rotation(), 90, 1e-3);
}

TEST_F(PuppetTest, MayEndInItsOwnNotices) {
    puppet.onComplete.add([&](const Text&) { object.destroyNow(); });
    puppet.advance(5);
}

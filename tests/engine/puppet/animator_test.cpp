#include <gtest/gtest.h>

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "base/value/json.hpp"
#include "engine/files/files.hpp"
#include "engine/puppet/animator.hpp"
#include "engine/run/frame_loop.hpp"
#include "engine/scene/scene.hpp"

namespace {
class Bell : public Component {
    REGISTERED_CLASS
public:
    void ring(int times) { rung += times; }
    int rung = 0;
};
const ClassInfo Bell::info("Bell", &Component::info, makes<Bell>(), {}, {method("ring", &Bell::ring)});

class AnimatorTest : public testing::Test {
protected:
    AnimatorTest() {
        Log::setQuiet(true);
        Clock::current().useFake();
        Clock::current().setSecondsPerFrame(0.1);
        FrameLoop::current().step();
    }
    ~AnimatorTest() override { Log::setQuiet(false); }
    void frames(int count) { FrameLoop::current().steps(count); }

    World world;
    World::Enter entered{world};
    Object& object = Object::make("book");
    Object& page = Object::make("page", &object);
    Bell& bell = object.add<Bell>();
    Animator& animator = object.add<Animator>();
};
}  // namespace

TEST_F(AnimatorTest, PlaysAClipOnItsTree) {
    auto clip = AnimationClip::read("turn", Json::read(R"({"length": 1, "calls": [[0.5, "ring", 2], [0.6, "sing"]],
        "tracks": {"": {"rotation": [[0, 0], [1, 90]]}, "page": {"x": [[0, 10], [1, 10]], "active": [[0, 1], [1, 0]]},
                   "cover": {"x": [[0, 1]]}}})"));
    bool ended = false;
    animator.play(clip, [&] { ended = true; });
    EXPECT_EQ(page.anchoredPosition().x, 10);
    frames(5);
    EXPECT_NEAR(object.rotation(), 45, 0.01);
    EXPECT_EQ(bell.rung, 0);
    frames(5);
    EXPECT_EQ(object.rotation(), 90);
    EXPECT_EQ(bell.rung, 2);
    EXPECT_FALSE(page.activeSelf());
    EXPECT_TRUE(ended && animator.done());

    int calls = 0;
    EXPECT_FALSE(animator.play(nullptr, [&] { ++calls; }));
    EXPECT_EQ(calls, 1);
}

TEST_F(AnimatorTest, FollowsItsRules) {
    Files::resources().write("animations/opening.json", R"({"length": 0.3})");
    Files::resources().write("animations/open.json", R"({"length": 1, "loops": true})");
    animator.setRules(Json::read(R"({"start": "closed", "any": [{"when": "Close", "to": "closed"}],
        "states": {"closed": {"next": [{"when": "Open", "to": "opening"}]}, "opening": {"next": [{"to": "open"}]},
                   "open": {"next": [{"when": {"pages": [">", 3], "locked": false}, "to": "full"}]}, "full": {}}})"));
    auto state = [&](int count) {
        frames(count);
        return animator.state().string();
    };
    EXPECT_EQ(state(3), "closed");
    animator.trigger("Open");
    EXPECT_EQ(state(1), "opening");
    EXPECT_EQ(state(1), "opening");
    EXPECT_EQ(state(3), "open");
    animator.setInteger("pages", 4);
    animator.setFlag("locked", true);
    EXPECT_EQ(state(2), "open");
    animator.setFlag("locked", false);
    EXPECT_EQ(state(1), "full");
    animator.trigger("Close");
    EXPECT_EQ(state(2), "closed");
}

#include <gtest/gtest.h>

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "engine/files/files.hpp"
#include "engine/particles/particles.hpp"
#include "engine/run/frame_loop.hpp"
#include "engine/scene/scene.hpp"

namespace {
class ParticlesTest : public testing::Test {
protected:
    ParticlesTest() {
        Clock::current().useFake();
        Clock::current().setSecondsPerFrame(0.1);
        Files::resources().write("particles/puff.json", R"({"burst": 5, "seconds": 0.1, "life": 0.45, "speed": 10})");
        Files::resources().write("particles/rain.json",
                                 R"({"rate": 20, "seconds": 1, "loops": true, "life": [0.5, 1]})");
    }
    void frames(int count) { FrameLoop::current().steps(count); }

    World world;
    World::Enter entered{world};
    Object& object = Object::make("place");
};
}  // namespace

TEST_F(ParticlesTest, ABurstEndsAndTakesItsObjectAlong) {
    Particles& puff = Particles::burst("puff", object, {30, 40});
    int ends = 0;
    puff.onEnd.add([&] { ++ends; });
    frames(2);
    EXPECT_EQ(puff.count(), 5u);
    EXPECT_EQ(puff.object().worldPosition(), (Vec2{30, 40}));
    frames(6);
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(object.childCount(), 0u);

    Log::setQuiet(true);
    Particles::burst("nothing", object, {});  // nobody waits for art
    frames(2);
    EXPECT_EQ(object.childCount(), 0u);
    Log::setQuiet(false);
}

TEST_F(ParticlesTest, RainStopsClearsAndGoesOn) {
    auto& rain = object.add<Particles>();
    rain.setEffect("rain");
    frames(20);
    size_t steady = rain.count();
    EXPECT_GT(steady, 8u);
    EXPECT_LT(steady, 21u);
    rain.stop();
    frames(1);
    EXPECT_GT(rain.count(), 0u);
    frames(11);
    EXPECT_FALSE(rain.playing());
    rain.simulate(0.5);
    EXPECT_GT(rain.count(), 6u);
    rain.clear();
    EXPECT_EQ(rain.count(), 0u);
    rain.emitter().rate = 0;  // this one's alone
    rain.play();
    frames(10);
    EXPECT_EQ(rain.count(), 0u);
    EXPECT_EQ((*findEffect("rain"))[0].rate, 20);
}

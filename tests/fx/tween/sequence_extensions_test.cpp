#include "fx/tween/sequence_extensions.hpp"

#include "engine/draw/image.hpp"
#include "engine/files/desktop_folder.hpp"
#include "engine/files/files.hpp"
#include "engine/motion/move.hpp"
#include "fx/tween/overlays.hpp"
#include "tests/framework/game_test.hpp"

using namespace TweenSequenceExtensions;

class SequenceExtensionsTest : public GameTest {
protected:
    Object& object = Object::make("icon");
    Image& image = object.add<Image>();
};

TEST_F(SequenceExtensionsTest, NamedEasesLeadFromStartToEnd) {
    Files::useResources(std::make_unique<DesktopFolder>("content/"));
    for (auto& [name, value] : EnumInfo::of<AnimationEase>()->members()) {
        SCOPED_TRACE(name);
        const Easing& ease = AnimationCurveLibrary::GetCurve(static_cast<AnimationEase>(value));
        EXPECT_EQ(ease(0), 0);
        EXPECT_EQ(ease(1), 1);
        double before = 0;
        for (double time = 0; time <= 1; time += 1 / 60.0) {
            EXPECT_NEAR(ease(time), before, 0.13) << "jumps at " << time;
            before = ease(time);
            EXPECT_GT(before, -0.13);
            EXPECT_LT(before, 1.15);
        }
    }
    EXPECT_EQ(logged, "");
}

TEST_F(SequenceExtensionsTest, APulseForEachIntervalAndFewFlashes) {
    Clock::current().useFake(1'800'000'000, 0.01);
    EXPECT_NEAR(DOPulseAndFlash(&image, 1, 0.1, 0.5f, 1.2f).duration(), 0.9, 1e-4) << "ten pulses";
    frames(100);
    DOPulseAndFlash(&image, 1, 0.1, 0.5f, 1.2f);
    int flashes = 0, pulses = 0;
    bool white = false, large = false;
    for (int i = 0; i < 100; ++i) {
        frames();
        if (std::exchange(white, image.overlay().a > 0.3f) != white) flashes += white;
        if (std::exchange(large, object.scale().x > 1.1f) != large) pulses += large;
    }
    EXPECT_EQ(flashes, 2);
    EXPECT_EQ(pulses, 10);
    EXPECT_EQ(object.scale(), (Vec2{1, 1}));
    EXPECT_EQ(image.overlay().a, 0);
}

TEST_F(SequenceExtensionsTest, ALoopEndsWithItsSequence) {
    Sequence sequence;
    AppendInfiniteLoop(sequence, tween::moveBy(object, {10, 0}, 0.5), Loop::Incremental).wait(2);
    seconds(1.5);
    float x = object.anchoredPosition().x;
    EXPECT_GT(x, 20);
    sequence.kill();
    seconds(1);
    EXPECT_EQ(object.anchoredPosition().x, x);
}

/*
 * Runs small decorations frame by frame: sprite cycles, parallax layers, clouds, wipes, flights
 * and pooled stars. Each test builds its object from inline JSON or a registered prefab, lets
 * frames or seconds pass, and reads the resulting sprite, position, fill or child count. Effects
 * that report their end do so through telling(), whose words take() collects and clears.
 */
#include "engine/platform/profile.hpp"
#include "engine/template/template.hpp"
#include "fx/decor/parallax.hpp"
#include "fx/decor/pops.hpp"
#include "fx/decor/sky.hpp"
#include "fx/decor/sprite_animator.hpp"
#include "fx/decor/wipes.hpp"
#include "tests/framework/ui_test.hpp"

namespace {
class Decor : public UiTest {
protected:
    Object& show(const std::string& json) { return Template::read("shown", json)->copy(); }
    Action telling(const char* what) {
        return [this, what] { tell(what); };
    }
};
}  // namespace

TEST_F(Decor, PicturesFollowEachOtherAndRestAfterTheLast) {
    // The loader yields no page data; the test needs only the names of the sprites.
    Sprite::addAtlas(R"({"pages": [{"file": "page", "width": 4, "height": 4}],
                         "pictures": {"a": {"page": 0}, "b": {"page": 0}, "c": {"page": 0}}})",
                     [](std::string_view) { return std::nullopt; });
    Object& object = show(R"({"name": "shown", "Image": {}, "SimpleSpriteAnimatorUI":
        {"_time": 0.2, "_delayBetweenCycles": 0.4, "_sprites": ["a", "b", "c"]}})");
    // Gives one letter for each frame, so the length of a run of letters is the time a picture
    // stays.
    auto watch = [&](int count) {
        std::string shown;
        for (int i = 0; i < count; ++i) {
            frames();
            shown += object.get<Image>()->sprite()->name;
        }
        return shown;
    };
    // A picture stays for 0.2 s, which is two frames, and the last one for 0.2 + 0.4 s, which is
    // six.
    EXPECT_EQ(watch(13), "aabbccccccaab");
    object.setActive(false);
    seconds(1);
    object.setActive(true);
    // The b had been seen for one frame only; switching the object off and on skips the rest of
    // its time.
    EXPECT_EQ(watch(3), "ccc");  // goes on with the next one
}

TEST_F(Decor, LayersMoveByTheirNames) {
    Object& object = show(R"({"name": "shown", "Parallaxer": {},
        "children": [{"name": "layer_1000"}, {"name": "layer_-500"}, {"name": "layer"}, {"name": "moon_1000"}]})");
    std::vector<float> before;
    for (Object* layer : object.children()) before.push_back(layer->worldPosition().x);
    frames();
    object.get<Parallaxer>()->pan({100, 0});
    std::vector<float> moved;
    for (size_t i = 0; i < before.size(); ++i) moved.push_back(object.childAt(i)->worldPosition().x - before[i]);
    // The number in the name is a factor in thousandths, against the pan: 1000 gives -100 and -500
    // gives 50. A layer without a number, or with another prefix, stays where it is.
    EXPECT_EQ(moved, (std::vector<float>{-100, 50, 0, 0}));
}

TEST_F(Decor, CloudsLeaveTheScreenBeforeTheyComeBack) {
    Object& cloud = show(R"({"name": "shown", "size": [300, 100], "Image": {}, "CloudMover": {}})");
    Rect before = cloud.worldRect();
    // The cloud drifts to the right, so a smaller x means that it has jumped back. The loop then
    // ends with the last place before the jump in before and the new one in the object; the limit
    // of 1200 frames keeps a cloud that never returns from hanging the test.
    for (int i = 0; i < 1200 && cloud.worldRect().x >= before.x; ++i) {
        before = cloud.worldRect();
        frames();
    }
    EXPECT_GT(before.x, static_cast<float>(PlatformProfile::current().width));
    EXPECT_LT(cloud.worldRect().endX(), 0);
}

TEST_F(Decor, WipesTurnRoundAndLeaveNothingBehind) {
    Object& ring = show(R"({"name": "shown", "Image": {"_fill": "Around"},
                            "RadialWipeAnimation": {"timers": ["shown"], "wipeSpeed": 2}})");
    Image& image = *ring.get<Image>();
    bool clockwise = image.clockwise();
    frames(4);
    EXPECT_NEAR(image.fillAmount(), 0.6f, 0.01f);
    frames(4);
    EXPECT_NE(image.clockwise(), clockwise);
    EXPECT_LT(image.fillAmount(), 1);

    Object& spray = show(R"({"name": "shown", "AnimatedWipeAnimation": {"emitObject": "drop", "emitPerSecond": 30,
        "emitLifetime": 0.35}, "children": [{"name": "drop", "active": false}]})");
    seconds(5);
    // The count includes the inactive drop that serves as the pattern. It stays bounded after 5 s
    // because old drops go as new ones come, and after tapDestroy() only the pattern is left.
    EXPECT_GT(spray.childCount(), 3u);
    EXPECT_LT(spray.childCount(), 8u);
    spray.get<AnimatedWipeAnimation>()->tapDestroy();
    seconds(1);
    EXPECT_EQ(spray.childCount(), 1u);
}

// Whatever flies tells its end once, also when it or its goal goes on the way.
TEST_F(Decor, FlightsTellTheirEndOnce) {
    prefab("shared/SharedQuickCollect", R"({"name": "flight", "CanvasGroup": {},
        "SharedQuickCollect": {"_displayImage": "picture", "_canvasGroup": "flight"},
        "children": [{"name": "picture", "Image": {}}]})");
    Object& goal = Object::make("goal");
    Ref<SharedQuickCollect> flight = SharedQuickCollect::Make({0, 0}, 0.5f, 1, "", &goal, telling("landed"));
    seconds(1.2);
    EXPECT_EQ(take(), "");
    seconds(0.6);
    EXPECT_EQ(take(), "landed ");
    // The reference turns false once the flight has removed itself.
    EXPECT_FALSE(flight);
    flight = SharedQuickCollect::Make({0, 0}, 0.5f, 1, "", &goal, telling("lost"));
    seconds(0.3);
    // Goal and flight both go at 0.3 s, before landing, and the callback must still come exactly
    // once.
    goal.destroy();
    flight->object().destroy();
    seconds(2);
    EXPECT_EQ(take(), "lost ");

    auto& corn =
        *show(R"({"name": "shown", "Image": {}, "PopcornAnimation": {"_sprite": "shown"}})").get<PopcornAnimation>();
    corn.callback = telling("popped");
    corn.run();
    EXPECT_EQ(take(), "popped ");  // nowhere to pop
    Object& spot = Object::make("popcornSpot");
    corn.run();
    seconds(2.3);
    EXPECT_EQ(take(), "popped ");
    corn.run();
    seconds(0.2);
    // The goal disappears while the popcorn is under way; the end is told all the same.
    spot.destroy();
    seconds(3);
    EXPECT_EQ(take(), "popped ");
}

TEST_F(Decor, StarsGoBackToTheirPool) {
    prefab("shared/SharedStarParticle", R"({"name": "star", "Image": {}, "SharedStarParticle": {"_image": "star"}})");
    Object& stage = Object::make("stage");
    for (int i = 0; i < 3; ++i) SharedStarParticle::Make(&stage);
    EXPECT_EQ(stage.childCount(), 3u);
    seconds(1);
    EXPECT_EQ(stage.childCount(), 0u);
    SharedStarParticle* again = SharedStarParticle::Make(&stage);
    // The star comes from the pool rather than being new, and must start from scale 0 again
    // whatever size it had at its end.
    EXPECT_EQ(again->poolAge(), 2);
    EXPECT_EQ(again->object().scale().x, 0);
}

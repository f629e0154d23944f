#include "framework/canvas/canvas_manager.hpp"

#include "engine/ui/canvas.hpp"
#include "framework/canvas/aspect_ratio.hpp"
#include "framework/canvas/image_fullscreener.hpp"
#include "framework/canvas/safe_areas.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "tests/framework/ui_test.hpp"

using Layer = CanvasManager::Layer;

TEST_F(GameTest, LayersKeepClearOfNotches) {
    struct Case {
        const char* name;
        float width, height;
        PlatformProfile::Insets unsafe;
        float match;
        Padding margins;
        Vec2 size;  // of a layer's container
    } cases[] = {
        {"16:9", 1920, 1080, {}, -1, {}, {1920, 1080}},
        {"tablet", 2048, 1536, {}, -1, {}, {1920, 1440}},
        {"notch on one side", 2400, 1080, {90, 0, 0, 0}, -1, {90, 90, 0, 0}, {2220, 1080}},
        {"halves go to the even neighbour", 2400, 1080, {0, 2.5f, 0, 3.5f}, -1, {0, 0, 2, 4}, {2413.3f, 1080}},
        {"a long screen fits by the other side", 2400, 1080, {}, 1, {}, {1920, 864}},
        {"… and upright", 1080, 2400, {}, 1, {}, {1920, 4266.7f}},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.name);
        World here;
        World::Enter entering(here);
        PlatformProfile& screen = PlatformProfile::current();
        screen.width = c.width, screen.height = c.height, screen.unsafe = c.unsafe;
        Object::make("Canvas").add<CanvasScaler>().setMatch(c.match);
        Object::make("Game").add<CanvasManager>();
        EXPECT_EQ(CanvasManager::Padding(), c.margins);
        Vec2 size = CanvasManager::GetLayer(Layer::UI)->size();
        EXPECT_NEAR(size.x, c.size.x, 0.1);
        EXPECT_NEAR(size.y, c.size.y, 0.1);
    }
}

TEST_F(UiTest, TheTopLayerOutlivesScreens) {
    Object& kept = Object::make("kept", CanvasManager::GetLayer(Layer::DoNotDestroy));
    Object& lost = Object::make("lost", CanvasManager::GetLayer(Layer::UI));
    Ref<Object> keptRef(&kept), lostRef(&lost);
    EXPECT_EQ(CanvasManager::GetSortOrderOf(lost), 20);
    EXPECT_EQ(CanvasManager::GetSortOrderOf(Object::make("outside")), -1);
    for (int i = 0; i < 3; ++i) {
        Scene::current().load("Game");
        frames();
    }
    EXPECT_TRUE(keptRef);
    EXPECT_FALSE(lostRef);
    EXPECT_EQ(Scene::current().findComponents<CanvasLayer>().size(), 6u);
    EXPECT_EQ(keptRef->parent(), CanvasManager::GetLayer(Layer::DoNotDestroy));
}

TEST_F(GameTest, PicturesAndEdgesReachBeyondTheMargins) {
    PlatformProfile& screen = PlatformProfile::current();
    screen.width = 2400, screen.height = 1080, screen.unsafe = {60, 44, 0, 34};
    Object::make("Game").add<CanvasManager>();
    Object* layer = CanvasManager::GetLayer(Layer::UI);
    Rect whole{0, 0, 2400, 1080};
    auto covers = [&](const Object& object) {
        Rect rect = object.worldRect();
        return rect.x < 0.01f && rect.y < 0.01f && rect.endX() > whole.endX() - 0.01f &&
               rect.endY() > whole.endY() - 0.01f;
    };
    Object &veil = Object::make("veil", layer), &first = Object::make("first", layer),
           &second = Object::make("second", layer);
    veil.stretch();
    veil.add<IgnoreSafeArea>();
    first.add<Image>();
    first.add<ImageFullscreener>();
    second.add<Image>();
    second.add<ImageFullscreener2>();
    frames(2);
    EXPECT_TRUE(covers(veil));
    EXPECT_TRUE(covers(first));
    EXPECT_TRUE(covers(second));
    Rect before = first.worldRect();
    first.get<ImageFullscreener>()->fixTheSize();
    EXPECT_EQ(first.worldRect().x, before.x) << "doing it again changes nothing";
}

// As it is for many who play in a phone's browser.
TEST_F(GameTest, AGameThatBeganUprightKeepsClearOfTheNotchWhenThePhoneIsTurned) {
    PlatformProfile& screen = PlatformProfile::current();
    screen.width = 1170, screen.height = 878;
    Object::make("Game").add<CanvasManager>();
    Object &panel = Object::make("panel", CanvasManager::GetLayer(Layer::UI)),
           &veil = Object::make("veil", CanvasManager::GetLayer(Layer::Modal));
    for (Object* each : {&panel, &veil}) each->stretch();
    veil.add<IgnoreSafeArea>();
    frames(2);
    EXPECT_EQ(panel.worldRect().width, 1170);

    screen.width = 2532, screen.height = 1170, screen.unsafe = {141, 0, 141, 63};
    frames(2);
    Rect free = panel.worldRect();
    EXPECT_NEAR(free.x, 141, 10);
    EXPECT_NEAR(free.endX(), 2532 - 141, 10);
    EXPECT_NEAR(free.y, 63, 10);
    EXPECT_NEAR(veil.worldRect().x, 0, 0.1);
    EXPECT_NEAR(veil.worldRect().width, 2532, 0.1);
}

TEST_F(GameTest, AScenePaintedForUsualScreensGrowsOnASquareOneAndNeverShrinks) {
    for (Vec2 size : {Vec2{1920, 1080}, Vec2{1440, 1080}, Vec2{1200, 1080}}) {
        World here;
        World::Enter entering(here);
        PlatformProfile& screen = PlatformProfile::current();
        screen.width = size.x, screen.height = size.y;
        Object::make("Canvas").add<CanvasScaler>();
        Object::make("Game").add<CanvasManager>();
        Object& scene = Object::make("scene", CanvasManager::GetLayer(Layer::UI));
        scene.setSize({2400, 1440});
        scene.add<SceneCover>();
        frames(2);
        EXPECT_GE(scene.worldRect().height, size.y - 0.01f);
        EXPECT_EQ(scene.height() > 1440.01f, size.x < 1440) << size.x;
        EXPECT_FLOAT_EQ(scene.width() / scene.height(), 2400 / 1440.f);

        screen.width = 1080;  // somebody has made the window smaller
        frames(2);
        EXPECT_GE(scene.worldRect().height, size.y - 0.01f);
    }
}

TEST(AspectRatios, AreSmallWholeNumbers) {
    auto is = [](AspectRatio ratio, int width, int height) { return ratio.width == width && ratio.height == height; };
    EXPECT_TRUE(is(AspectRatio(1920, 1080), 16, 9));
    EXPECT_TRUE(is(AspectRatio(2560, 1080), 64, 27));
    EXPECT_TRUE(is(AspectRatio(1366, 768), 233, 131));
    EXPECT_TRUE(is(AspectRatio("4:3"), 4, 3));
    EXPECT_TRUE(is(AspectRatio("wide"), 0, 0));
    EXPECT_TRUE(is(AspectRatio(1, 0), 0, 0));
}

TEST_F(GameTest, RectanglesKnowWhereTheyLie) {
    Object &window = Object::make("window"), &rect = Object::make("rect");
    window.setSize({200, 200});
    rect.setSize({100, 100});
    struct Case {
        Vec2 at;
        int corners;
        bool above, below, left, right;
    } cases[] = {{{0, 0}, 4, false, false, false, false},   {{50, 50}, 1, false, false, false, false},
                 {{100, 0}, 2, false, false, false, false}, {{-100, 0}, 2, false, false, true, false},
                 {{0, 160}, 0, true, false, false, false},  {{160, -60}, 0, false, true, false, true}};
    using namespace RendererExtensions;
    for (auto& c : cases) {
        SCOPED_TRACE(c.at.x);
        rect.setAnchoredPosition(c.at);
        EXPECT_EQ(CountCornersVisibleFrom(rect, window), c.corners);
        EXPECT_EQ(IsAboveOf(rect, window), c.above);
        EXPECT_EQ(IsBelowOf(rect, window), c.below);
        EXPECT_EQ(IsLeftOf(rect, window), c.left);
        EXPECT_EQ(IsRightOf(rect, window), c.right);
    }
    rect.setActive(false);
    EXPECT_FALSE(IsBelowOf(rect, window));
    EXPECT_TRUE(isBelowOf(rect, window));
}

/*
 * Plays touches into the input system frame by frame and checks what the page swiper, the touch
 * manager and the panning helpers make of them. Gestures come from the robot or, where the place
 * of a frame or a second finger matters, from single reports followed by frames. Listeners write
 * words with tell; take hands them over and starts afresh, so an empty string means that nothing
 * was heard.
 */
#include "engine/draw/image.hpp"
#include "engine/template/template.hpp"
#include "engine/ui/button.hpp"
#include "engine/ui/scroll_view.hpp"
#include "framework/touch/drag_simple.hpp"
#include "framework/touch/panning.hpp"
#include "tests/framework/ui_test.hpp"

namespace {
// Takes the part of the pages that DragSimple turns: it offers a number of panels that a test can
// change and writes each turn down, a swipe to the left as "next ".
class Pages : public Component, public ISwipedPages {
    REGISTERED_CLASS
public:
    size_t count = 2;
    std::string turned;

private:
    size_t panelCount() const override { return count; }
    void dragTap(SwipeDirection swipe) override { turned += swipe == SwipeDirection::Left ? "next " : "previous "; }
};
const ClassInfo Pages::info("Pages", &Component::info, makes<Pages>());

class TouchTest : public UiTest {
protected:
    // With 10 ms a frame, frames(3) is 30 ms, which the glide test counts on.
    TouchTest() { Clock::current().setSecondsPerFrame(0.01); }
    template <class T>
    T* make(const char* json) {
        Object* layer = CanvasManager::GetLayer(CanvasManager::Layer::UI);
        return Template::read("sample", json)->copy(layer).getBelow<T>();
    }
    // Reports the touch but runs no frame, so several reports can fall into one frame; the caller
    // has to run frames.
    void finger(int id, Touch::Phase phase, Vec2 point) {
        InputAct act;
        act.touch = {id, phase, point, {}};
        Input::current().report(act);
    }
    Robot robot;
};
}  // namespace

TEST_F(TouchTest, OnlyQuickFlatSwipesTurnPages) {
    auto* pages = make<DragSimple1>(R"({"name": "pages", "size": [1600, 900], "TapArea": {}, "DragSimple1": {}})");
    pages->OnDrag.add([&](bool left) { tell(left ? "left" : "right"); });
    struct Case {
        Vec2 way;
        double seconds;
        const char* told;
    };
    // The last three each miss in one respect: the first way again but in 0.9 seconds, one that
    // climbs 100, and one of just 150 across.
    for (const Case& one : {Case{{-300, 20}, 0.3, "left "}, Case{{300, 0}, 0.3, "right "}, Case{{-300, 20}, 0.9, ""},
                            Case{{-300, 100}, 0.3, ""}, Case{{-150, 0}, 0.1, ""}}) {
        robot.dragFrom({960, 540}, one.way, one.seconds);
        EXPECT_EQ(take(), one.told) << one.way.x << ", " << one.way.y << " in " << one.seconds;
    }
    // The box, 1600 wide in the middle of 1920, begins at 160, so a finger at 60 lands beside it.
    robot.dragFrom({60, 540}, {400, 0}, 0.3);
    EXPECT_EQ(take(), "") << "begins outside";
}

TEST_F(TouchTest, SwipesTurnPagesOnASlowDeviceToo) {
    Clock::current().setSecondsPerFrame(0.05);
    auto* pages = make<DragSimple1>(R"({"name": "pages", "size": [1600, 900], "TapArea": {}, "DragSimple1": {}})");
    pages->OnDrag.add([&](bool) { tell("swipe"); });
    constexpr int steps = 12, stepsAFrame = 5;  // of ten milliseconds
    // Shifts the frame borders through the swipe: frames run after steps 4 and 9 when begins is 0,
    // but after 0, 5 and 10 when it is 4.
    for (int begins = 0; begins < stepsAFrame; ++begins) {
        frames(5);
        for (int i = 0; i <= steps; ++i) {
            auto phase = i == 0 ? Touch::Phase::Began : i == steps ? Touch::Phase::Ended : Touch::Phase::Moved;
            finger(1, phase, {1100 - 300.f * static_cast<float>(i) / steps, 540});
            if ((begins + i) % stepsAFrame == stepsAFrame - 1) frames();
        }
        frames(2);
        EXPECT_EQ(take(), "swipe ") << begins;
    }
}

TEST_F(TouchTest, ThumbsThatTakeTurnsAreNoSwipe) {
    make<DragSimple1>(R"({"name": "pages", "size": [1600, 900], "TapArea": {}, "DragSimple1": {}})")
        ->OnDrag.add([&](bool) { tell("swipe"); });
    // Neither thumb moves, but taken for one finger they would seem to go 1100 to the right.
    Vec2 left{400, 540}, right{1500, 540};
    finger(1, Touch::Phase::Began, left);
    frames(5);
    finger(2, Touch::Phase::Began, right);
    frames(5);
    finger(1, Touch::Phase::Ended, left);
    frames(5);
    finger(2, Touch::Phase::Ended, right);
    frames(5);
    EXPECT_EQ(take(), "");
}

TEST_F(TouchTest, SwipesGoOverButtonsAndListsButNotAgainstThem) {
    auto* pages = make<Pages>(R"({"name": "dialog", "size": [1600, 900], "Image": {}, "Pages": {}, "DragSimple": {},
        "children": [
            {"name": "button", "at": [0, 300], "size": [800, 200], "Image": {}, "Button": {}},
            {"name": "list", "size": [800, 200], "Image": {}, "ScrollView": {"_content": "rows"},
             "children": [{"name": "rows", "size": [800, 600]}]},
            {"name": "row", "at": [0, -300], "size": [800, 200], "Image": {},
             "ScrollView": {"_content": "items", "_horizontal": true, "_vertical": false},
             "children": [{"name": "items", "size": [2000, 200]}]}]})");
    Scene::current().find("button")->get<Button>()->onTap.add([&] { tell("tap"); });
    // Gives the taps, then the page turns, and empties both, so one string shows which of the two
    // a swipe caused.
    auto swipe = [&](const char* over) {
        robot.drag(over, {-300, 0}, 0.2);
        return take() + std::exchange(pages->turned, {});
    };
    EXPECT_EQ(swipe("button"), "next ") << "and no tap";
    EXPECT_EQ(swipe("list"), "next ");
    EXPECT_EQ(swipe("row"), "") << "scrolls";
    pages->count = 1;
    EXPECT_EQ(swipe("list"), "");

    pages->count = 2;
    make<Image>(R"({"name": "above", "anchor": "stretch", "Image": {}})");
    EXPECT_EQ(swipe("above"), "") << "belongs to what covers the pages";
}

TEST_F(TouchTest, TwoFingersPinch) {
    auto* touches = make<BaseTouchManager>(R"({"name": "map", "BaseTouchManager": {}})");
    finger(1, Touch::Phase::Began, {300, 500});
    frames();
    finger(2, Touch::Phase::Began, {600, 500});
    frames();
    EXPECT_EQ(touches->zoomSpeed(), 0);
    // The gap grows from 300 to 320, hence 20; the expected 450 is the middle of 300 and 600,
    // before this move.
    finger(2, Touch::Phase::Moved, {620, 500});
    frames();
    EXPECT_EQ(touches->zoomSpeed(), 20);
    EXPECT_EQ(touches->zoomLocation(), (Vec2{450, 500}));
    finger(2, Touch::Phase::Ended, {620, 500});
    frames(2);
    EXPECT_EQ(touches->zoomSpeed(), 0);
    ASSERT_TRUE(touches->currentTouch());
    EXPECT_EQ(touches->currentTouch()->touchType(), BaseTouchManager::TouchType::Tap);
    robot.wheel({100, 100}, {0, 1});
    EXPECT_EQ(touches->zoomSpeed(), 1);
}

TEST_F(TouchTest, AMapStaysUnderTheFinger) {
    auto* map = make<Image>(R"({"name": "map", "size": [1000, 1000], "Image": {}, "Camera": {}})");
    Object& object = map->object();
    Vec2 start = object.worldPosition();
    PanCamera camera(-1, {900, 500}, {1, 0});
    // Just the part along {1, 0} counts: 30, 20 moves the map by 30, 0. The inertia has the
    // opposite sign.
    camera.panTo({930, 520});
    EXPECT_EQ(object.worldPosition(), start + Vec2(30, 0));
    EXPECT_EQ(camera.inertia(), Vec2(-30, 0));
    camera.panTo({1900, 520});
    EXPECT_EQ(object.worldPosition(), start + Vec2(30, 0)) << "the finger has left the map";

    // 20 pixels in 30 milliseconds: it glides on with 10 a frame, ever more slowly.
    object.setWorldPosition(start);
    PanObject panned(-1, object, {900, 500});
    frames(3);
    panned.panTo({920, 500});
    // Makes the first step of the glide at once: 20 dragged and 10 more are 30. The next step is
    // 9, nine tenths of it; such a sum tends to 100, and the glide comes to rest a little before,
    // near 95.
    panned.applyMoment();
    EXPECT_NEAR(object.worldPosition().x, start.x + 30, 0.01);
    frames();
    EXPECT_NEAR(object.worldPosition().x, start.x + 39, 0.01);
    frames(60);
    float rest = object.worldPosition().x;
    EXPECT_NEAR(rest, start.x + 20 + 95, 2);
    frames();
    EXPECT_EQ(object.worldPosition().x, rest);
    panned.panTo({920, 500});
    panned.applyMoment();
    EXPECT_EQ(object.worldPosition().x, rest) << "the finger rested before it left";
}

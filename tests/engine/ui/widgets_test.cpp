#include <gtest/gtest.h>

#include "base/life/world.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/files/files.hpp"
#include "engine/files/memory_folder.hpp"
#include "engine/input/journal.hpp"
#include "engine/input/pointer_events.hpp"
#include "engine/input/pointers.hpp"
#include "engine/layout/groups.hpp"
#include "engine/layout/layout_element.hpp"
#include "engine/motion/move.hpp"
#include "engine/platform/profile.hpp"
#include "engine/template/template.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "engine/ui/canvas.hpp"
#include "engine/ui/dropdown.hpp"
#include "engine/ui/input_field.hpp"
#include "engine/ui/scratch_surface.hpp"
#include "engine/ui/scroll_view.hpp"
#include "engine/ui/slider.hpp"
#include "tests/support/robot.hpp"

namespace {
class Widgets : public testing::Test {
protected:
    Widgets() {
        PlatformProfile::current().width = 1920;
        PlatformProfile::current().height = 1080;
        canvas.add<CanvasScaler>();
    }
    template <class T>
    T& make(const char* name, Vec2 size, Vec2 at = {}, Object* parent = nullptr) {
        Object& object = Object::make(name, parent ? parent : &canvas);
        object.setSize(size);
        object.setAnchoredPosition(at);
        object.add<Image>();
        return object.add<T>();
    }

    World world;
    World::Enter entered{world};
    Robot robot;
    Object& canvas = Object::make("Canvas");
};
}  // namespace

TEST_F(Widgets, AButtonAnswersOnlyWhenItCanBeMet) {
    Button& button = make<Button>("ok", {200, 100});
    int taps = 0;
    button.onTap.add([&] { ++taps; });
    EXPECT_TRUE(robot.tap("ok"));
    EXPECT_EQ(taps, 1);

    button.setInteractable(false);
    robot.tap("ok");
    button.setInteractable(true);
    canvas.add<CanvasGroup>().setInteractable(false);
    robot.tap("ok");
    EXPECT_EQ(taps, 1);
    canvas.get<CanvasGroup>()->setInteractable(true);

    make<Component>("cover", {400, 400});
    EXPECT_FALSE(robot.tap("ok", 0.2));
    robot.run(1);
    EXPECT_EQ(button.object().scale(), (Vec2{1, 1})) << "it springs back";
}

TEST_F(Widgets, AButtonThatSlidesOnUnderTheFingerIsStillTapped) {
    Button& button = make<Button>("ok", {200, 100});
    int taps = 0;
    button.onTap.add([&] { ++taps; });
    auto press = [&](const char* cover) {
        Vec2 point = button.object().worldPosition();
        robot.finger(0, Touch::Phase::Began, point);
        robot.run(0.05);
        button.object().setAnchoredPosition(button.object().anchoredPosition() + Vec2{0, 150});
        if (cover) make<Component>(cover, {1920, 1080});
        robot.finger(0, Touch::Phase::Ended, point);
        robot.run(0.05);
    };
    press(nullptr);
    EXPECT_EQ(taps, 1);
    press("dialog");
    EXPECT_EQ(taps, 1) << "something has come before it";
}

TEST_F(Widgets, AButtonThatIsTappedAsItSpringsUpStillGrowsToItsSize) {
    Object& button = make<Button>("ok", {200, 100}).object();
    for (double seconds : {0.1, 0.4}) {
        tween::scaleTo(button, 1, seconds).from(Vec2{0.2f, 0.2f});
        robot.run(0.03);
        robot.tapAt(button.worldPosition());
        robot.run(1);
        EXPECT_EQ(button.scale(), (Vec2{1, 1})) << seconds;
    }
}

TEST_F(Widgets, AButtonThatGetsANewParentWhileItIsPressedKeepsItsSize) {
    Object& button = make<Button>("ok", {200, 100}).object();
    robot.finger(0, Touch::Phase::Began, button.worldPosition());
    robot.run(0.04);
    button.setScale(button.scale() * 1.000001f);  // as keeping its place in the world rounds it
    robot.finger(0, Touch::Phase::Ended, button.worldPosition());
    robot.run(1);
    EXPECT_NEAR(button.scale().y, 1, 0.0002);
}

TEST_F(Widgets, AButtonIsAlsoMetAtItsRimThoughItGivesWay) {
    Button& button = make<Button>("ok", {200, 100});
    int taps = 0;
    button.onTap.add([&] { ++taps; });
    Vec2 middle = button.object().worldPosition();
    for (Vec2 rim : {Vec2{98, 0}, Vec2{-98, 48}}) {
        robot.tapAt(middle + rim);
        robot.run(0.3);
    }
    EXPECT_EQ(taps, 2);
    robot.finger(0, Touch::Phase::Began, middle);
    robot.run(0.1);
    robot.finger(0, Touch::Phase::Ended, middle + Vec2{130, 0});
    robot.run(0.1);
    EXPECT_EQ(taps, 2) << "beside it";
}

// Taps wait where a frame takes long. Each place gets one of them, whichever fingers they came from.
TEST_F(Widgets, AFingerThatComesDownCloselyBesideAButtonMeansIt) {
    PlatformProfile::current().dpi = 400;
    std::string tapped;
    Button& left = make<Button>("left", {90, 60}, {-60, 0});
    Button& right = make<Button>("right", {90, 60}, {60, 0});
    for (Button* button : {&left, &right})
        button->onTap.add([&tapped, button] { tapped += button->object().name().string() + " "; });
    auto tapAt = [&](Vec2 offset) {
        robot.tapAt(left.object().worldPosition() + offset);
        robot.run(0.5);
        return std::exchange(tapped, "");
    };
    EXPECT_EQ(tapAt({0, 45}), "left ");
    EXPECT_EQ(tapAt({0, 55}), "");
    EXPECT_EQ(tapAt({60, 0}), "") << "between the two";
    EXPECT_EQ(tapAt({51, 0}), "left ");
    right.setInteractable(false);
    EXPECT_EQ(tapAt({80, 0}), "") << "one that is switched off passes nothing on";
}

TEST_F(Widgets, WaitingTapsDoNotPileUp) {
    std::string taps;
    for (auto [name, x] : {std::pair{"a", -60.f}, {"b", 0.f}, {"c", 60.f}})
        make<Button>(name, {60, 60}, {x, 0}).onTap.add([&taps, name] { taps += name; });
    auto tapQuickly = [&](const char* name, int finger) {
        Vec2 at = Scene::current().find(name)->worldPosition();
        for (Touch::Phase phase : {Touch::Phase::Began, Touch::Phase::Moved, Touch::Phase::Ended})
            robot.finger(finger, phase, at += {2, 1});
    };
    for (const char* name : {"a", "a", "a", "b", "a", "c"}) tapQuickly(name, 0);
    robot.run(0.5);
    EXPECT_EQ(std::exchange(taps, ""), "abc");
    for (int finger : {1, 2, 3}) tapQuickly("b", finger);
    robot.run(0.5);
    EXPECT_EQ(taps, "b");
}

// He taps "Okay", and goes on tapping where a price comes up.
TEST_F(Widgets, WhatSpendsIgnoresTapsThatBeganOnSomethingElse) {
    int bought = 0, opened = 0;
    Button &price = make<Button>("price", {200, 100}), &okay = make<Button>("okay", {200, 100});
    price.setSpends(true);
    price.onTap.add([&] { ++bought; });
    okay.onTap.add([&] { okay.object().setActive(false); });
    Vec2 place = price.object().worldPosition();
    auto tapOnAndOn = [&](int taps) {
        for (int i = 0; i < taps; ++i) {
            robot.tapAt(place);
            robot.run(0.5);
        }
    };
    tapOnAndOn(5);
    EXPECT_EQ(bought, 0);
    robot.run(0.5);
    tapOnAndOn(3);
    EXPECT_EQ(bought, 3) << "three times on purpose";
    robot.run(1);
    robot.tapAt(place + Vec2{0, 50 + 2 * Input::trembling()});
    robot.run(0.3);
    robot.tapAt(place + Vec2{0, 40});
    EXPECT_EQ(bought, 4) << "he had only missed it";
    robot.run(1);
    for (bool answers : {false, true, false, true}) {
        price.setInteractable(answers);
        robot.tapAt(place);
        robot.run(0.3);
    }
    EXPECT_EQ(bought, 5) << "once, as soon as its dialog stands still";
    robot.run(1);

    price.setSpends(false);
    price.onTap.add([&] { ++opened; });
    okay.object().setActive(true);
    tapOnAndOn(2);
    EXPECT_EQ(opened, 1) << "whatever else is there answers";
}

// He taps twice, as on a desktop.
TEST_F(Widgets, TheSecondOfTwoQuickTapsIsNotForWhatTheFirstHasBrought) {
    std::string taps;
    Button &open = make<Button>("open", {200, 100}), &veil = make<Button>("veil", {900, 900});
    veil.object().setActive(false);
    open.onTap.add([&] {
        taps += "open ";
        veil.object().setActive(true);
    });
    veil.onTap.add([&] { taps += "veil "; });
    Vec2 place = open.object().worldPosition();
    for (double apart : {0.1, 0.3, 0.1}) {
        robot.tapAt(place);
        robot.run(apart);
    }
    EXPECT_EQ(std::exchange(taps, ""), "open veil ");

    // Cells that are daubed answer no more, but their neighbours do.
    veil.object().setActive(false);
    for (float x : {-30.f, 30.f}) {
        auto& cell = make<Button>("cell", {60, 60}, {x, 300});
        cell.onTap.add([&] {
            taps += "cell ";
            cell.setEnabled(false);
        });
    }
    for (float x : {-5.f, 5.f}) robot.tapAt(canvas.toWorld({x, 300}));
    EXPECT_EQ(std::exchange(taps, ""), "cell cell ");

    // Also when the first tap has only come close.
    for (float y : {-330.f, -270.f}) {
        auto& cell = make<Button>("edge", {60, 60}, {0, y});
        cell.onTap.add([&] {
            taps += "edge ";
            cell.setEnabled(false);
        });
    }
    for (Vec2 at : {Vec2{33, -308}, Vec2{25, -290}}) robot.tapAt(canvas.toWorld(at));
    EXPECT_EQ(taps, "edge edge ");
}

TEST_F(Widgets, AButtonMayDestroyItsDialogOnTap) {
    Object& dialog = Object::make("dialog", &canvas);
    Button& button = make<Button>("ok", {200, 100}, {}, &dialog);
    bool after = false;
    button.onTap.add([&] { dialog.destroy(); });
    button.onTap.add([&] { after = true; });
    EXPECT_TRUE(robot.tap("ok"));
    EXPECT_TRUE(after);
    EXPECT_FALSE(Scene::current().find("dialog"));
}

TEST_F(Widgets, ScrollingSpringsBackAndGivesButtonsUp) {
    ScrollView& list = make<ScrollView>("list", {400, 400});
    Object& content = Object::make("content", &list.object());
    content.setAnchors({0, 1}, {1, 1});
    content.setPivot({0.5f, 1});
    content.setSizeDelta({0, 1000});
    list.setContent(&content);
    int taps = 0;
    Button& row = make<Button>("row", {300, 100}, {0, 400}, &content);
    row.onTap.add([&] { ++taps; });

    EXPECT_TRUE(robot.drag("row", {0, 300}));
    robot.run(3);
    EXPECT_EQ(taps, 0);
    EXPECT_GT(content.anchoredPosition().y, 250);
    robot.drag("list", {0, 900});
    robot.run(3);
    EXPECT_NEAR(content.anchoredPosition().y, 600, 1) << "the end";
    EXPECT_NEAR(list.normalised().y, 0, 0.01);
    list.scrollTo(row.object(), 0.2);
    robot.run(0.5);
    EXPECT_NEAR(content.anchoredPosition().y, 0, 1);
    robot.wheel(list.object().worldPosition(), {0, -1});
    EXPECT_GT(content.anchoredPosition().y, 50);
}

namespace {
// A list of ten things to buy, which count their taps.
class ListUnderFingers : public Widgets {
protected:
    ListUnderFingers() {
        content.setAnchors({0, 1}, {1, 1});
        content.setPivot({0.5f, 1});
        content.setSizeDelta({0, 4000});
        list.setContent(&content);
        for (float y = 1800; y > -2000; y -= 400) {
            Button& row = make<Button>("row", {400, 390}, {0, y}, &content);
            row.setSpends(true);
            row.onTap.add([this] { ++taps; });
        }
        robot.run(0.1);
    }
    float way() const { return content.anchoredPosition().y; }
    void finger(int id, Touch::Phase phase, Vec2 offset) {
        robot.finger(id, phase, list.object().worldPosition() + offset);
    }

    static constexpr auto down = Touch::Phase::Began, moved = Touch::Phase::Moved, up = Touch::Phase::Ended;
    ScrollView& list = make<ScrollView>("list", {400, 800});
    Object& content = Object::make("content", &list.object());
    int taps = 0;
};
}  // namespace

TEST_F(ListUnderFingers, AFingerThatStopsItDoesNothingElse) {
    Vec2 middle = list.object().worldPosition();
    robot.dragFrom(middle, {0, 300}, 0.1);
    robot.run(0.2);
    robot.tapAt(middle);
    EXPECT_EQ(taps, 0);
    float stopped = way();
    robot.run(0.5);
    EXPECT_EQ(way(), stopped);
    robot.tapAt(middle);
    EXPECT_EQ(taps, 1);
}

TEST_F(ListUnderFingers, OnceItIsSwitchedOffItFollowsNoFinger) {
    finger(1, down, {0, 0});
    robot.run(0.05);
    list.setEnabled(false);
    finger(1, moved, {0, 200});
    robot.run(0.05);
    EXPECT_EQ(way(), 0);
}

TEST_F(ListUnderFingers, AFlickWithinOneFrameIsNoTap) {
    finger(1, down, {0, -100});
    finger(1, moved, {0, 50});
    finger(1, moved, {0, 200});
    finger(1, up, {0, 200});
    robot.run(0.05);
    EXPECT_GE(way(), 300);
    robot.run(2);
    EXPECT_EQ(taps, 0);
}

TEST_F(ListUnderFingers, ItFollowsOneFingerAndKeepsTheOthers) {
    finger(1, down, {0, -300});
    finger(2, down, {0, 100});
    robot.run(0.05);
    auto drag = [&](int id, float from, float by) {
        float before = way();
        for (int i = 1; i <= 10; ++i) {
            finger(id, moved, {0, from + by * static_cast<float>(i) / 10});
            robot.run(0);
        }
        return way() - before;
    };
    EXPECT_NEAR(drag(1, -300, 200), 200, 15);
    EXPECT_NEAR(drag(2, 100, 100), 100, 15) << "who came last leads";
    EXPECT_EQ(drag(1, -100, 50), 0);
    finger(2, up, {0, 200});
    robot.run(0);
    EXPECT_NEAR(drag(1, -50, 100), 100, 15) << "and leaves it to the other";
    finger(3, down, {0, 200});
    robot.run(0.1);
    finger(3, up, {0, 200});
    finger(1, up, {0, 50});
    robot.run(2);
    EXPECT_EQ(taps, 0);
}

TEST_F(ListUnderFingers, ALostReleaseDoesNotLeaveItStuck) {
    finger(1, down, {0, 0});
    robot.run(0);
    finger(1, moved, {0, 100});
    robot.run(0.1);
    finger(1, down, {0, -300});
    robot.run(0.1);
    finger(1, up, {0, -300});
    robot.run(2);
    EXPECT_TRUE(list.resting());
    EXPECT_GT(way(), 80);
}

// A finger slips by about a millimetre, however many pixels that is.
TEST_F(ListUnderFingers, ATapMaySlip) {
    auto slip = [&](float dpi, Vec2 pixels) {
        PlatformProfile::current().dpi = dpi;
        taps = 0;
        finger(1, down, {0, 100});
        robot.run(0.05);
        finger(1, moved, Vec2{0, 100} + pixels);
        robot.run(0.05);
        finger(1, up, Vec2{0, 100} + pixels);
        robot.run(1);
        return taps;
    };
    EXPECT_EQ(slip(96, {0, 10}), 1);
    EXPECT_EQ(slip(96, {0, 20}), 0);
    EXPECT_EQ(slip(440, {0, 20}), 1);
    EXPECT_EQ(slip(440, {0, 30}), 0);
    EXPECT_EQ(slip(440, {80, 10}), 1) << "farther where the list does not follow";
    EXPECT_EQ(slip(440, {100, 10}), 0);
    content.setSizeDelta({0, 700});
    robot.run(1);
    EXPECT_EQ(slip(440, {0, 80}), 1) << "and where it shows everything";
}

// A mouse has only the wheel that turns up and down, a touch pad both ways.
TEST_F(Widgets, EitherWheelMovesASidewaysList) {
    ScrollView& list = make<ScrollView>("list", {400, 400});
    list.setDirections(true, false);
    Object& content = Object::make("content", &list.object());
    content.setSize({1000, 400});
    content.setAnchoredPosition({300, 0});
    list.setContent(&content);
    robot.run(0.1);
    for (Vec2 onwards : {Vec2{0, -1}, Vec2{1, 0}}) {
        robot.wheel(list.object().worldPosition(), onwards);
        EXPECT_LT(content.anchoredPosition().x, 250);
        robot.wheel(list.object().worldPosition(), onwards * -1);
        EXPECT_EQ(content.anchoredPosition().x, 300);
    }
}

TEST_F(Widgets, PagesSettleInTheMiddle) {
    PageView& book = make<PageView>("book", {500, 300});
    book.setDirections(true, false);
    Object& content = Object::make("content", &book.object());
    content.setSize({1500, 300});
    book.setContent(&content);
    for (float x : {-500.f, 0.f, 500.f}) make<Component>("page", {480, 300}, {x, 0}, &content);
    std::vector<int> settled;
    book.onSettled.add([&](int page) { settled.push_back(page); });
    robot.run(0.1);
    EXPECT_EQ(content.anchoredPosition().x, 500);
    robot.drag("book", {-200, 0}, 0.1);
    robot.run(1);
    EXPECT_EQ(book.page(), 1);
    EXPECT_EQ(settled.back(), 1);
    EXPECT_NEAR(content.anchoredPosition().x, 0, 0.5);

    Vec2 middle = book.object().worldPosition();
    for (int i = 0; i < 50; ++i) robot.wheel(middle, {0, 0.2f});
    EXPECT_EQ(book.page(), 0) << "a swipe on a touch pad goes on for long";
    for (int page : {1, 2}) {
        robot.run(0.2);
        robot.wheel(middle, {0, -1});
        EXPECT_EQ(book.page(), page);
    }
}

// A drag goes to the view that moves its way, and the buttons inside still answer.
TEST_F(Widgets, AViewInAViewPassesDragsOn) {
    ScrollView& outer = make<ScrollView>("outer", {600, 600});
    Object& column = Object::make("column", &outer.object());
    column.setSize({600, 1800});
    outer.setContent(&column);
    ScrollView& inner = make<ScrollView>("inner", {600, 300}, {0, 0}, &column);
    inner.setDirections(true, false);
    Object& row = Object::make("row", &inner.object());
    row.setSize({1800, 300});
    inner.setContent(&row);
    make<Button>("item", {200, 200}, {0, 0}, &row);
    int moved = 0;
    outer.onMoved.add([&] { ++moved; });

    robot.drag("item", {-200, 20});
    EXPECT_LT(row.anchoredPosition().x, -100);
    EXPECT_EQ(moved, 0);
    float x = row.anchoredPosition().x;
    robot.run(3);
    x = row.anchoredPosition().x;
    robot.drag("inner", {10, 200});
    EXPECT_GT(column.anchoredPosition().y, 100);
    EXPECT_EQ(row.anchoredPosition().x, x);
}

TEST_F(Widgets, AListenerHearsWhatAButtonDoes) {
    Button& button = make<Button>("ok", {200, 100});
    auto& events = button.object().add<PointerEvents>();
    std::string heard;
    for (auto [kind, sign] : {std::pair{PointerEvents::Kind::Press, 'p'},
                              {PointerEvents::Kind::Release, 'r'},
                              {PointerEvents::Kind::Click, 'c'},
                              {PointerEvents::Kind::DragBegin, 'd'}})
        events.on(kind).add([&heard, sign](const PointerEvent&) { heard += sign; });
    int taps = 0;
    button.onTap.add([&] { ++taps; });
    robot.tap("ok");
    EXPECT_EQ(heard, "prc");
    robot.drag("ok", {60, 0});
    EXPECT_EQ(heard, "prcprd") << "who drags does not tap";
    EXPECT_EQ(taps, 1);
    robot.finger(0, Touch::Phase::Began, button.object().worldPosition());
    robot.run(0.05);
    button.object().setActive(false);
    robot.finger(0, Touch::Phase::Ended, button.object().worldPosition());
    robot.run(0.05);
    EXPECT_EQ(heard, "prcprdpr") << "also when something has hidden it";
    button.object().setActive(true);
    events.clear();
    robot.tap("ok");
    EXPECT_EQ(heard, "prcprdpr");
    EXPECT_EQ(taps, 2);
}

TEST_F(Widgets, ADropdownOffersItsChoices) {
    auto made =
        Template::read("t", R"({"name": "why", "size": [300, 80], "at": [0, -450], "Image": {}, "Dropdown": {"_label":
        "label", "_list": "list", "_item": "item"}, "children": [{"name": "label", "Label": {"_takesTaps": false}},
        {"name": "list", "anchor": "bottom", "pivot": [0.5, 1], "size": [300, 10], "Image": {}, "Canvas": {"_order": 9},
         "Column": {}, "FitContent": {"_width": false}, "children": [{"name": "item", "size": [300, 80], "Image": {},
            "Button": {}, "children": [{"name": "text", "Label": {"_takesTaps": false}}, {"name": "chosen"}]}]}]})");
    auto& why = *made->copy(&canvas).get<Dropdown>();
    why.setChoices({"Noise", "Spam", "Other"});
    std::vector<int> chosen;
    why.onChange.add([&](int place) { chosen.push_back(place); });
    ASSERT_TRUE(robot.tap("why(Clone)"));
    EXPECT_TRUE(Scene::current().find("Noise/chosen"));
    EXPECT_FALSE(Scene::current().find("Spam/chosen"));
    EXPECT_GE(Scene::current().find("Other")->worldRect().y, 0) << "all of it is on the screen";
    ASSERT_TRUE(robot.tap("Spam"));
    EXPECT_FALSE(why.open());
    EXPECT_EQ(chosen, std::vector{1});
    EXPECT_EQ(why.object().child("label")->get<Label>()->text(), "Spam");
    robot.tap("why(Clone)");
    robot.tapAt({100, 1000});
    EXPECT_FALSE(why.open()) << "a tap beside it";
    why.clear();
    EXPECT_EQ(why.chosen(), -1);
}

TEST_F(Widgets, CoversAreRubbedAway) {
    std::vector<ScratchSurface*> covers;
    for (float x : {-60.f, 60.f}) {
        Object& object = Object::make(x < 0 ? "left" : "right", &canvas);
        object.setAnchoredPosition({x, 0});
        object.add<Image>().setSprite(Sprite::of(std::make_shared<Texture>([] {
            Picture picture(50, 50);
            std::fill(picture.bytes.begin(), picture.bytes.end(), uint8_t{255});
            return picture;
        }())));
        covers.push_back(&object.add<ScratchSurface>());
    }
    float told = 0;
    int done = 0;
    covers[1]->onProgress.add([&](float share) { told = share; });
    covers[1]->onComplete.add([&] { ++done; });
    Vec2 start = covers[0]->object().worldPosition();
    robot.dragFrom(start, {120, 0});
    EXPECT_GT(covers[0]->gone(), 0.3f);
    EXPECT_GT(told, 0.3f) << "one rub goes over both";
    EXPECT_EQ(told, covers[1]->gone());
    for (float y : {-40.f, 0.f, 40.f}) robot.dragFrom(start + Vec2{0, y}, {200, 0});
    EXPECT_EQ(done, 1);
    EXPECT_EQ(told, 1);
    EXPECT_TRUE(Pointers::objectsAt(covers[1]->object().worldPosition()).empty()) << "what lies below can be tapped";
    covers[1]->restore();
    EXPECT_EQ(covers[1]->gone(), 0);
}

TEST_F(Widgets, TypingKeepsToTheLimitAndToWholeCharacters) {
    InputField& field = make<InputField>("name", {400, 80});
    field.setLimit(6);
    ASSERT_TRUE(robot.tap("name"));
    EXPECT_TRUE(field.focused());
    robot.type("a🧙‍♀️b");  // the witch alone has five units
    EXPECT_EQ(field.text(), "a🧙‍♀️");
    robot.press(Key::Backspace);
    EXPECT_EQ(field.text(), "a");
    robot.type("<b>x");
    robot.press(Key::Home);
    robot.type("é");
    EXPECT_EQ(field.text(), "éa<b>x");
    robot.press(Key::SelectAll);
    robot.press(Key::Cut);
    EXPECT_EQ(field.text(), "");
    robot.press(Key::Paste);
    robot.press(Key::SelectAll);
    Clipboard::current().kept.clear();
    robot.press(Key::Paste);  // as when it holds a picture
    std::string submitted;
    field.onSubmit.add([&](const std::string& text) { submitted = text; });
    robot.press(Key::Enter);
    EXPECT_EQ(submitted, "éa<b>x");
    EXPECT_FALSE(field.focused());
}

TEST_F(Widgets, ASliderFollowsTheFingerWithinItsEnds) {
    Slider& slider = make<Slider>("volume", {400, 60});
    robot.dragFrom(slider.object().worldPosition(), {100, 0});
    EXPECT_NEAR(slider.value(), 0.75f, 0.01);
    robot.dragFrom(slider.object().worldPosition(), {900, 0});
    EXPECT_EQ(slider.value(), 1);
    slider.setValue(NAN);
    EXPECT_EQ(slider.value(), 1);
}

TEST_F(Widgets, LayoutsFollowWhatTheyHangIn) {
    Object& panel = Template::read("t", R"({"name": "panel", "size": [200, 100], "children": [
        {"name": "picture", "FitAspect": {"_mode": "Around", "_ratio": 2}},
        {"name": "page", "anchor": "stretch", "children": [
            {"name": "row", "anchor": "stretch", "Row": {"_gather": "Middle"}, "children": [{"name": "item"}]}]}]})")
                        ->copy(&canvas);
    Object& item = *panel.child("page/row/item");
    robot.run(0);
    panel.setWidth(600);
    robot.run(0);
    EXPECT_EQ(panel.child("picture")->size(), (Vec2{600, 300}));
    EXPECT_EQ(item.worldRect().centre().x, 960);
    panel.child("page")->setParent(&canvas);
    robot.run(0);
    EXPECT_EQ(item.worldRect().centre().x, 960);
}

// Children of a row get what they wish for, the rest goes to those that want it; changes follow in the same frame.
TEST_F(Widgets, LayoutsFollowTheirContent) {
    auto made =
        Template::read("t", R"({"name": "row", "size": [500, 80], "Row": {"_spacing": 10, "_padding": [20, 20, 0, 0],
        "_sizeWidth": true, "_sizeHeight": true, "_gather": "Left"}, "children": [
        {"name": "a", "LayoutElement": {"_preferred": [100, 40]}},
        {"name": "b", "LayoutElement": {"_preferred": [50, 40], "_flexible": [1, 1]}},
        {"name": "c", "Column": {"_sizeHeight": true, "_sizeWidth": true}, "children": [
            {"name": "d", "LayoutElement": {"_preferred": [70, 30]}}, {"name": "e", "LayoutElement": {"_preferred": [60, 20]}}]}]})");
    Object& row = made->copy(&canvas);
    robot.run(0);
    EXPECT_EQ(row.child("a")->size(), (Vec2{100, 40}));
    EXPECT_EQ(row.child("b")->size(), (Vec2{270, 80}));
    EXPECT_EQ(row.child("c")->size(), (Vec2{70, 50}));
    row.child("c/d")->get<LayoutElement>()->setPreferredWidth(170);
    robot.run(0);
    EXPECT_EQ(row.child("b")->width(), 170);
    EXPECT_EQ(row.child("c")->worldRect().endX(), row.worldRect().endX() - 20);
    row.child("a")->setActive(false);
    robot.run(0);
    EXPECT_EQ(row.child("b")->width(), 280);
}

TEST_F(Widgets, AJournalPlaysBackToTheSamePlace) {
    Slider& slider = make<Slider>("volume", {400, 60});
    InputJournal journal;
    journal.record();
    robot.dragFrom(slider.object().worldPosition(), {77, 3});
    float there = slider.value();
    slider.setValue(0);
    InputJournal again;
    ASSERT_TRUE(again.play(journal.text()));
    while (again.playing()) {
        again.beginFrame();
        FrameLoop::current().step();
    }
    EXPECT_EQ(slider.value(), there);
    EXPECT_FALSE(again.play("[1, 2]"));
}

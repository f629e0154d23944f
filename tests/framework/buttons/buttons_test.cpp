#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/template/template.hpp"
#include "framework/buttons/anim_button.hpp"
#include "framework/buttons/multi_image_target.hpp"
#include "framework/buttons/shared_toggle.hpp"
#include "framework/buttons/toggle_state_button.hpp"
#include "net/pipeline/server_request.hpp"
#include "tests/framework/ui_test.hpp"

namespace {
class ButtonsTest : public UiTest {
protected:
    ButtonsTest() { Clock::current().setSecondsPerFrame(0.01); }
    template <class T>
    T* make(const char* json) {
        Object* layer = CanvasManager::GetLayer(CanvasManager::Layer::UI);
        return Template::read("sample", json)->copy(layer).getBelow<T>();
    }
    Robot robot;
};
}  // namespace

TEST_F(ButtonsTest, AHeldButtonIsNotTapped) {
    auto* button =
        make<AnimButton>(R"({"name": "ball", "size": 200, "Image": {}, "AnimButton": {"_animateScale": true}})");
    button->onTap.add([&] { tell("tap"); });
    button->afterClick.add([&] { tell("after"); });
    Vec2 middle{960, 540};
    robot.dragFrom(middle, {}, 0.8);
    EXPECT_EQ(take(), "tap after ") << "nobody cares for holding";

    button->onHold.add([&] { tell("hold"); });
    robot.dragFrom(middle, {}, 0.8);
    robot.tapAt(middle);
    EXPECT_EQ(take(), "hold tap after ");

    // However often it is interrupted, it breathes about its own size.
    for (int i = 0; i < 20; ++i) {
        robot.tapAt(middle);
        robot.run(0.7);
    }
    EXPECT_GE(button->object().scale().x, 1.f);
    EXPECT_LT(button->object().scale().x, 1.031f);
    button->stopLooping();
    EXPECT_FLOAT_EQ(button->object().scale().x, 1);
}

TEST_F(ButtonsTest, OneThatRestsOnlyForAMomentDoesNotTurnGrey) {
    auto* button =
        make<AnimButton>(R"({"name": "ask", "size": 200, "Image": {}, "CanvasGroup": {}, "AnimButton": {}})");
    auto grey = [&] { return button->object().get<CanvasGroup>()->grey(); };
    button->onTap.add([&] { tell("tap"); });
    button->setResting(true);
    robot.run(0.4);  // longer than most answers take
    EXPECT_EQ(grey(), 0);
    robot.tapAt({960, 540});
    robot.run(0.15);
    EXPECT_GT(grey(), 0);
    EXPECT_LT(grey(), 0.4f) << "it loses its colour softly";
    robot.run(0.5);
    EXPECT_GT(grey(), 0.7f);
    button->setResting(false);
    EXPECT_EQ(take(), "");
    robot.tapAt({960, 540});
    EXPECT_EQ(take(), "tap ");
    robot.run(0.5);
    EXPECT_EQ(grey(), 0);
}

TEST_F(ButtonsTest, ATemplateSaysHowFarAButtonGivesWay) {
    auto* button = make<AnimButton>(R"({"name": "back", "size": 200, "Image": {},
        "AnimButton": {"_flip": true, "_scaleDownSize": 0.5, "_scaleUpSize": 1.2, "_upDuration": 1}})");
    auto scale = [&] { return button->object().scale(); };
    EXPECT_EQ(scale(), (Vec2{-1.2f, 1.2f}));
    PointerEvent press;
    button->onPress(press);
    robot.run(0.2);
    EXPECT_LT(distance(scale(), {-0.6f, 0.6f}), 0.01f);
    button->onRelease(press);
    robot.run(0.8);
    EXPECT_GT(distance(scale(), {-1.2f, 1.2f}), 0.01f);
    robot.run(0.4);
    EXPECT_LT(distance(scale(), {-1.2f, 1.2f}), 0.01f);
}

TEST_F(ButtonsTest, OthersFollowAButton) {
    auto* button = make<AnimButton>(R"({"name": "ball", "size": 200, "Image": {},
        "AnimButton": {"_affectedTransformList": ["shadow"]}, "MultiImageTarget": {"targets": ["shadow"]},
        "children": [{"name": "shadow", "Image": {"_takesTaps": false}}]})");
    auto* shadow = button->object().child("shadow")->get<Image>();
    auto look = [&] { return shadow->colour().html() + (shadow->object().scale().x < 1 ? " pressed" : ""); };
    PointerEvent press;
    button->onPress(press);
    robot.run(0.3);
    EXPECT_EQ(look(), "#C8C8C8 pressed");
    button->onRelease(press);
    robot.run(0.3);
    EXPECT_EQ(look(), "#FFFFFF");
    button->setInteractable(false);
    robot.run(0.3);
    EXPECT_EQ(look(), "#C8C8C880");
}

TEST_F(ButtonsTest, OneOfAGroupIsOn) {
    auto* group = make<ToggleStateGroup>(R"({"name": "group", "size": [600, 100], "Row": {},
        "ToggleStateGroup": {"_defaultToggle": "b"}, "children": [
            {"name": "a", "Image": {}, "ToggleStateButton": {}}, {"name": "b", "Image": {}, "ToggleStateButton": {}},
            {"name": "c", "Image": {}, "ToggleStateButton": {}}]})");
    group->onToggleChanged.add([&](ToggleStateButton& button) { tell(button.object().name().view()); });
    auto on = [&] {
        std::string names;
        for (ToggleStateButton* button : group->buttons())
            if (button->toggleState()) names += button->object().name().string();
        return names;
    };
    for (auto [tapped, heard] : {std::pair{"b", "b "}, {"b", ""}, {"c", "c "}, {"a", "a "}}) {
        EXPECT_TRUE(robot.tap(tapped));
        EXPECT_EQ(on(), tapped);
        EXPECT_EQ(take(), heard);
    }
    group->setToggle("c");
    EXPECT_EQ(on() + " " + take(), "c c ");
    group->setToggle(nullptr);
    EXPECT_EQ(on() + take(), "");
}

namespace {
std::string* saved = nullptr;

class SavedToggle : public SharedToggle {
    REGISTERED_CLASS
public:
    void answer() { afterServerCall(*ServerRequest::unsent("Save")); }

private:
    bool getServerState() override { return true; }
    void saveToServer() override { *saved += isOn() ? "on " : "off "; }
};
const ClassInfo SavedToggle::info("SavedToggle", &SharedToggle::info, makes<SavedToggle>());
}  // namespace

TEST_F(ButtonsTest, ASavedSwitchKeepsItsLastState) {
    saved = &told;
    auto* toggle =
        make<SavedToggle>(R"({"name": "auto", "Image": {}, "SavedToggle": {}, "Button": {"_tap": "tapToggle"}})");
    frames();
    EXPECT_TRUE(toggle->isOn());
    robot.tapAt({960, 540});
    toggle->sendStateToServer([&] { tell("saved"); });
    toggle->answer();
    EXPECT_EQ(take(), "off ") << "a failed save calls nobody";
    toggle->object().destroy();
    frames();
    EXPECT_EQ(take(), "off ");
}

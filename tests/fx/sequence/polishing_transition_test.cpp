/*
 * Plays enter and exit transitions over the children of a panel, and checks how items grow near a
 * point of a scroll view. Automatic play is switched off, so each test starts its transitions by
 * hand and looks at the children at chosen moments. Several tests interrupt a transition or remove
 * a child, since the callback and the resting places must survive that.
 */
#include "fx/sequence/polishing_transition.hpp"

#include "engine/template/template.hpp"
#include "engine/ui/scroll_view.hpp"
#include "fx/sequence/polishing_chicklet.hpp"
#include "tests/framework/game_test.hpp"

namespace {
class Transitions : public GameTest {
protected:
    // The fields are pasted in behind autoPlay, so they must be empty or begin with a comma.
    Object& panel(const std::string& fields) {
        return Template::read("panel", R"({"name": "panel", "PolishingTransition": {"autoPlay": false)" + fields +
                                           R"(}, "ScrollView": {},
            "children": [{"name": "a", "at": [-30, 0]}, {"name": "b"}, {"name": "c", "at": [30, 0]}]})")
            ->copy();
    }
    Action telling(const char* what) {
        return [this, what] { tell(what); };
    }
};
}  // namespace

TEST_F(Transitions, PopOneAfterTheOther) {
    Object& object = panel("");
    auto& transition = *object.get<PolishingTransition>();
    transition.playEnter(telling("in"));
    // The children are hidden by playEnter() itself, before a frame has passed, so they do not
    // flash at full size.
    EXPECT_EQ(object.childAt(0)->scale().x, 0);
    seconds(0.3);
    EXPECT_EQ(object.childAt(0)->scale().x, 1);
    // The children are staggered: the first is already complete while the third has hardly begun.
    EXPECT_NEAR(object.childAt(2)->scale().x, 0, 1e-6);
    EXPECT_EQ(take(), "");
    seconds(0.4);
    EXPECT_EQ(object.childAt(2)->scale().x, 1);
    EXPECT_EQ(take(), "in ");

    transition.playExit(telling("out"));
    // Scrolling is off from the start of the exit until the next enter.
    EXPECT_FALSE(object.get<ScrollView>()->enabled());
    object.childAt(2)->destroy();  // whose end would have told
    seconds(1);
    EXPECT_EQ(take(), "out ");
    transition.playEnter();
    EXPECT_TRUE(object.get<ScrollView>()->enabled());
}

TEST_F(Transitions, SlidesComeBackToWhereTheyWere) {
    Object& object = panel(R"(, "enterTransition": "SlideIn", "exitTransition": "SlideOut")");
    auto& transition = *object.get<PolishingTransition>();
    transition.playExit();
    seconds(1);
    EXPECT_EQ(object.childAt(0)->anchoredPosition().x, -2000);
    // Slides leave the scale alone, so a value set between two of them must last.
    object.childAt(0)->setScale(0.5f);
    transition.playEnter();
    EXPECT_EQ(object.childAt(0)->anchoredPosition().x, 2000);
    EXPECT_EQ(object.childAt(0)->scale().x, 0.5f);
    seconds(0.2);
    // Both transitions are broken off halfway. The children must still end at -30 and 30, not at
    // the places where they were interrupted.
    transition.playExit();  // in the middle of it
    seconds(0.2);
    transition.playEnter(telling("in"));
    seconds(1);
    EXPECT_EQ(object.childAt(0)->anchoredPosition().x, -30);
    EXPECT_EQ(object.childAt(2)->anchoredPosition().x, 30);
    EXPECT_EQ(take(), "in ");
}

TEST_F(Transitions, WithoutTargetsCallBackAfterTheDelay) {
    // The target list is left empty, so nothing moves; the callback has only the delay of 0.5 s to
    // wait for.
    Object& object = panel(R"(, "targettingScenario": "TargetList")");
    object.get<PolishingTransition>()->playExit(telling("out"), 0.5);
    seconds(0.4);
    EXPECT_EQ(take(), "");
    seconds(0.3);
    EXPECT_EQ(take(), "out ");
}

TEST_F(Transitions, ItemsGrowNearTheHotSpot) {
    Object& view = Template::read("view", R"({"name": "view", "size": [400, 100],
        "ScrollView": {"_horizontal": true, "_vertical": false},
        "children": [{"name": "item", "MonoChicklet": {}, "children": [{"name": "book", "PolishingChicklet":
            {"_hotSpot": "TrayMid", "_vector3Min": [1, 1], "_vector3Max": [2, 2], "_distanceThresold": 100}}]}]})")
                       ->copy();
    Object& item = *view.child("item");
    // At the hot spot the scale is the maximum of 2, and past the distance of 100 the minimum of
    // 1. Halfway, at 50 on either side, it is 1.75 and not 1.5, so the growth is not linear.
    for (auto [at, scale] : {std::pair(0.f, 2.f), {50.f, 1.75f}, {-50.f, 1.75f}, {300.f, 1.f}}) {
        item.setLocalPosition({at, 0});
        frames();
        EXPECT_NEAR(item.child("book")->scale().x, scale, 0.001) << at;
    }
}

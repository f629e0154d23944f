#include "display/counters/shared_inventory_rows.hpp"
#include "engine/ui/button.hpp"
#include "tests/display/payout_test.hpp"

class CountersTest : public PayoutTest {
protected:
    CountersTest() {
        Object& made = Template::find("shared/currencyCounter")->copy(&layer());
        counter = made.get<SharedInventoryTabulonRow>();
        counter->overrideSetupValues("currencies", "27", "amount");
        robot.run(0.5);
    }
    SharedInventoryTabulonRow* counter = nullptr;
};

TEST_F(CountersTest, FollowsItsRow) {
    EXPECT_EQ(text("body/amount"), "10");
    for (int amount : {20, 30, 40}) tokens()->set("amount", amount);
    robot.run(0.5);
    EXPECT_EQ(text("body/amount"), "40");

    counter->object().setActive(false);
    tokens()->set("amount", 50);
    robot.run(0.1);
    counter->object().setActive(true);
    robot.run(0.5);
    EXPECT_EQ(text("body/amount"), "50");

    (*Game::Me())["currencies"]->getOrCreate(14)->set("amount", 3);
    counter->overrideSetupValues("currencies", "14", "amount");
    tokens()->set("amount", 60);
    robot.run(0.5);
    EXPECT_EQ(text("body/amount"), "3");
}

TEST_F(CountersTest, WaitsWhileRewardsFly) {
    Action first = MonoShared::PauseUpdates(2), second = MonoShared::PauseUpdates();
    counter->updateMinusValue(*payout("27:3 14:5 27:1"));
    tokens()->set("amount", 12);
    robot.run(1);
    EXPECT_EQ(text("body/amount"), "6");
    EXPECT_EQ(counter->getCurrentValue(), 12);
    second();
    second();
    EXPECT_TRUE(MonoShared::AreUpdatesPaused());
    robot.run(2);
    EXPECT_EQ(text("body/amount"), "12");
    first();
    EXPECT_FALSE(MonoShared::AreUpdatesPaused());
}

TEST_F(CountersTest, OneThatCannotBePausedLosesNoChange) {
    Object& plain = Template::read("test", R"({"name": "plain", "Label": {}, "PolishingTextTween": {"_text": "plain"},
        "SharedInventoryTabulonRow": {"_valueDisplay": "plain"}})")
                        ->copy(&layer());
    plain.get<SharedInventoryTabulonRow>()->overrideSetupValues("currencies", "27", "amount");
    robot.run(0.5);
    MonoShared::PauseUpdates(1);
    tokens()->set("amount", 12);
    robot.run(2);
    EXPECT_EQ(plain.get<Label>()->text(), "12");
}

TEST_F(CountersTest, AllItsButtonsRestTogether) {
    for (bool enabled : {false, true}) {
        counter->setButtonEnabled(enabled);
        for (Button* button : counter->object().getAllBelow<Button>()) EXPECT_EQ(button->interactable(), enabled);
    }
}

TEST_F(CountersTest, ARuleCountsOnABadge) {
    (*Game::Me())["currencies"]->getOrCreate(14)->set("amount", 0);
    Object& made =
        Template::read("test", R"({"name": "chest", "RewardCounter": {"_counter": "badge", "_progressTabulonML":
        "[{\"type\":\"cell\",\"rowSet\":\"currencies\",\"rowKey\":14,\"column\":\"amount\",\"operator\":\">=\",\"target\":1}]"},
        "children": [{"name": "badge", "children": [{"name": "number", "Label": {}}]}]})")
            ->copy(&layer());
    robot.run(0.1);
    EXPECT_FALSE(made.child("badge")->active());
    (*Game::Me())["currencies"]->get(14)->set("amount", 3);
    robot.run(21);
    EXPECT_TRUE(made.child("badge")->active());
    EXPECT_EQ(text("badge/number"), "3");
}

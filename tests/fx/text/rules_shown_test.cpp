#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/template/template.hpp"
#include "framework/states/mono_state_machine.hpp"
#include "fx/text/polishing_text_tween.hpp"
#include "tests/data/ml/rules_test.hpp"

// Counters and bars that show what the player has: 100 coins at first.
class RulesShownTest : public RulesTest {
protected:
    static Object& make(const char* component, const char* ruleField, const std::string& rule, Map fields = {}) {
        fields.set(ruleField, "[" + rule + "]");
        Map json{{"name", "shown"}, {"Label", Map()}, {"Image", Map()}, {"CanvasGroup", Map()}, {component, fields}};
        if (std::string_view(component) == "PolishingMLCounter") json.set("PolishingTextTween", Map());
        return Template::read("shown", Json::write(json))->copy();
    }
    void coinsAre(int amount) {
        set("currencies", 1, "amount", amount);
        seconds(0.8);
    }
    static std::string text(Object& object) { return object.get<Label>()->text().string(); }
};

TEST_F(RulesShownTest, ACounterCountsAlong) {
    Object& made = make("PolishingTextTween", "_tabulonMLSourceString", atLeast(1));
    frames();
    EXPECT_EQ(text(made), "100");
    set("currencies", 1, "amount", 300);
    frames(2);
    EXPECT_NE(text(made), "300");
    seconds(0.5);
    EXPECT_EQ(text(made), "300");
    made.get<PolishingTextTween>()->process(Json::read("[" + atLeast(1, 2) + "]"));
    seconds(0.5);
    EXPECT_EQ(text(made), "5") << "from now on the gems";
}

TEST_F(RulesShownTest, ACounterShowsOnlySomething) {
    Object& made = make("PolishingMLCounter", "zml", atLeast(1), {{"_text", "shown"}, {"_container", "shown"}});
    seconds(0.5);
    EXPECT_EQ(made.get<CanvasGroup>()->alpha(), 1);
    EXPECT_EQ(text(made), "100");
    coinsAre(0);
    EXPECT_EQ(made.get<CanvasGroup>()->alpha(), 0);
}

TEST_F(RulesShownTest, ABarKnowsWhenItIsFull) {
    Object& made = make("PolishingMLBar", "_zmlString", atLeast(200), {{"_text", "shown"}, {"_foreground", "shown"}});
    auto& bar = *made.get<MonoStateMachine>();
    auto state = [&] { return text(made) + " " + std::string(bar.stateName()); };
    EXPECT_EQ(state(), "100/200 StateNotFull");
    EXPECT_EQ(made.get<Image>()->fillAmount(), 0.5f);
    coinsAre(200);
    EXPECT_EQ(state(), "200/200 StateFull");
    EXPECT_EQ(made.get<Image>()->fillAmount(), 1);
    coinsAre(50);
    EXPECT_EQ(state(), "50/200 StateNotFull");
}

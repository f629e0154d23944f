#include "fx/text/polishing_text_tween.hpp"

#include "engine/draw/canvas_group.hpp"
#include "engine/template/template.hpp"
#include "fx/text/polishing_text_loop.hpp"
#include "tests/common/common_test.hpp"

class CounterTest : public CommonTest {
protected:
    PolishingTextTween& counter(const std::string& fields = "") {
        std::string json = R"({"CanvasGroup": {}, "Label": {}, "PolishingTextTween": {)" + fields + "}}";
        auto& made = *Template::read("counter", json)->copy().get<PolishingTextTween>();
        frames();
        return made;
    }
    static std::string text(PolishingTextTween& counter) { return counter.object().get<Label>()->text().string(); }
    using Mode = PolishingTextTween::AnimationMode;
};

TEST_F(CounterTest, WritesNumbersAsItsTemplateSays) {
    table("number_groups", R"({"1": {"name": "K"}, "2": {"name": "M"}})");
    struct {
        const char* fields;
        double value;
        const char* text;
    } const cases[] = {
        {"", 1234.5, "1,235"},
        {"", 2.5, "3"},
        {R"("_thousandSeparator": false, "_decimalPlaces": 2)", 1234.5, "1234.50"},
        {R"("_decimalPlaces": 2)", 1234567.891, "1,234,567.89"},
        {R"("_prefix": "x", "_suffix": "!")", -7, "x-7!"},
        {R"("_numberToHuman": true)", 999, "999"},
        {R"("_numberToHuman": true)", 1250, "1.2K"},
        {R"("_numberToHuman": true)", 1250.4, "1.2K"},
        {R"("_numberToHuman": true)", 999999, "1,000.0K"},
        {R"("_numberToHuman": true)", -1234567, "-1.2M"},
    };
    for (auto& one : cases) {
        PolishingTextTween& made = counter(one.fields);
        made.setValue(one.value);
        EXPECT_EQ(text(made), one.text) << one.fields;
    }
}

TEST_F(CounterTest, CountsToTheNewestValueAndCallsEverybodyBack) {
    PolishingTextTween& made = counter();
    made.setValue(100, Mode::Default, [this] { tell("first"); });
    EXPECT_EQ(take() + text(made), "first 100") << "at once";

    made.setValue(5000, 1.5, [this] { tell("long"); });
    seconds(0.8);
    EXPECT_GT(made.value(), 1000);
    EXPECT_LT(made.value(), 4000);
    made.setValue(200, 0.3, [this] { tell("short"); });
    seconds(0.5);
    EXPECT_EQ(take() + text(made), "short 200");
    seconds(1);
    EXPECT_EQ(take() + text(made), "long 200") << "the older one has no say any more";

    made.setOffset(5);
    EXPECT_EQ(text(made), "205");
    EXPECT_EQ(made.value(), 200);
    made.setValue(0, 0.5, [this] { tell("after all"); });
    made.object().destroy();
    seconds(1);
    EXPECT_EQ(take(), "after all ");
}

TEST_F(CounterTest, ItsPanelHidesWhileThereIsNothing) {
    PolishingTextTween& made = counter(R"("_hideCanvasGroupIfZero": true)");
    auto shows = [&](double value) {
        made.setValue(value);
        seconds(0.8);
        return made.object().get<CanvasGroup>()->alpha();
    };
    EXPECT_EQ(shows(0), 0);
    EXPECT_EQ(shows(3), 1);
    EXPECT_EQ(shows(-3), 1);
    EXPECT_EQ(shows(0), 0);
}

TEST_F(CounterTest, TextsComeInTurn) {
    Object& made =
        Template::read("loop", R"({"name": "loop", "Label": {}, "PolishingTextLoop": {"_text": "loop"}})")->copy();
    auto& loop = *made.get<PolishingTextLoop>();
    loop.setText({"a", "b", "c"}, 4, 1, false);
    loop.loopText();
    std::string seen;
    for (int i = 0; i < 6; ++i, seconds(1)) seen += made.get<Label>()->text().string();
    EXPECT_EQ(seen, "bcabbb");
}

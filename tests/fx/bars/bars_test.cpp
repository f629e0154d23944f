/*
 * Checks a levelling bar, an image fill and a moving texture rectangle, all built from JSON
 * templates. The fixture first installs the table of thresholds that its bars look up by name, and
 * then each test makes its own bar. Callbacks write words with tell(), and take() hands back what
 * has gathered since the last call, so the order of events is compared as one string.
 */
#include "engine/template/template.hpp"
#include "fx/bars/polishing_image_fill.hpp"
#include "fx/bars/polishing_leveling_bar.hpp"
#include "fx/bars/polishing_uv_rect.hpp"
#include "tests/common/common_test.hpp"

class BarsTest : public CommonTest {
protected:
    BarsTest() {
        table("levels", R"({"1": {"xp": 0}, "2": {"xp": 100}, "3": {"xp": 250}, "4": {"xp": 500}, "5": {"xp": 1000}})");
    }
    PolishingLevelingBar& bar(const std::string& display = "Detailed") {
        std::string json = R"({"PolishingLevelingBar": {"_typeTableName": "levels", "_typeTableXPColumn": "xp",
            "_foreground": "fill", "_internalTextPro": "points", "_levelTextPro": "level", "_internalDisplay": ")" +
                           display + R"("}, "children": [{"name": "fill", "Image": {}},
            {"name": "points", "Label": {}}, {"name": "level", "Label": {}}]})";
        return *Template::read("bar", json)->copy().get<PolishingLevelingBar>();
    }
    static std::string shown(PolishingLevelingBar& bar) {
        auto text = [&](const char* label) { return bar.object().child(label)->get<Label>()->text().string(); };
        return text("level") + ": " + text("points");
    }
};

TEST_F(BarsTest, PointsReadAsTheirLevel) {
    // The fill is the share of the current level already earned: 300 lies between 250 and 500, so
    // it is 50 / 250 = 0.2. At the last level there is no next threshold, so the bar is full and
    // the goal is left out.
    struct {
        const char* display;
        int xp;
        const char* shown;
        float fill;
    } const cases[] = {{"Detailed", 300, "3: 300/500", 0.2f},
                       {"Detailed", 1200, "5: 1200", 1},
                       {"Currency", 125, "2: $1.25/$2.50", 25 / 150.f},
                       {"Percent", 300, "3: 20.00 %", 0.2f},
                       {"Percent", 1000, "5: 100%", 1}};
    for (auto& one : cases) {
        PolishingLevelingBar& made = bar(one.display);
        made.setXP(one.xp);
        EXPECT_EQ(shown(made), one.shown);
        EXPECT_FLOAT_EQ(made.foreground()->fillAmount(), one.fill);
    }
}

TEST_F(BarsTest, ARunFillsLevelAfterLevel) {
    PolishingLevelingBar& made = bar();
    made.barTween().onLevelChange.add([this](int level) { tell(std::to_string(level)); });
    made.barTween().setOnComplete([this] { tell("end"); });
    made.setXP(50);
    made.tweenTo(300);
    // The run is still inside level 1 here: the bar is nearly full, but the threshold of 100 has
    // not been crossed.
    seconds(0.4);
    EXPECT_GT(made.foreground()->fillAmount(), 0.9f);
    EXPECT_EQ(take(), "");
    seconds(2);
    EXPECT_EQ(take(), "2 3 end ");
    EXPECT_EQ(shown(made), "3: 300/500");

    made.tweenTo(400);
    seconds(0.2);
    // The second run takes over from the first, yet both ends are told, after the last level
    // change.
    made.tweenTo(1500);  // more on the way
    seconds(3);
    EXPECT_EQ(take(), "4 5 end end ");
    EXPECT_EQ(shown(made), "5: 1500");

    made.tweenTo(0);
    // Destroying the bar in mid-run must still tell the end, without any level on the way.
    made.object().destroy();
    frames(2);
    EXPECT_EQ(take(), "end ");
}

TEST_F(BarsTest, FillsAndMovingPictures) {
    auto fills = Template::read("fill", R"({"name": "fill", "Image": {}, "RawImage": {},
        "PolishingImageFill": {"_image": "fill", "_animMode": "TweenSkipFirst"},
        "PolishingUvRect": {"_image": "fill", "_scaleY": 2}})");
    Object& made = fills->copy();
    auto& fill = *made.get<PolishingImageFill>();
    // The first value is shown at once, while the next one takes several frames.
    fill.setValue(0.5f);
    EXPECT_EQ(fill.getFillAmount(), 0.5f);
    fill.setValue(1, [this] { tell("full"); });
    frames(2);
    EXPECT_LT(fill.getFillAmount(), 1);
    seconds(0.5);
    EXPECT_EQ(fill.getFillAmount(), 1);
    EXPECT_EQ(take(), "full ");

    // The offset is multiplied by _scaleY, so 0.5 * 2 puts the rectangle at y = 1.
    made.get<PolishingUvRect>()->playY(0.5f, 0);
    EXPECT_EQ(made.get<RawImage>()->part(), (Rect{0, 1, 1, 1}));
}

#include "display/filler/ml_display_filler.hpp"
#include "display/filler/ml_display_selector.hpp"
#include "tests/display/payout_test.hpp"

class FillersTest : public PayoutTest {
protected:
    // Three displays below a component of the test.
    Object& make(const std::string& component) {
        std::string display = R"("MLDisplay": {"_chickletTemplate": "chicklet/chickletMLToken"}})";
        return Template::read("test", R"({"name": "top", )" + component + R"(, "children": [{"name": "a", )" + display +
                                          R"(, {"name": "b", )" + display + R"(, {"name": "c", )" + display + "]}")
            ->copy(&layer());
    }
    // What each of them shows; nothing for a hidden one.
    static std::string trays(Object& top) {
        std::string all;
        for (Object* tray : top.children())
            if (tray->activeSelf()) all += tray->name().string() + "(" + shown(*tray->get<MLDisplay>()) + ")";
        return all;
    }
};

TEST_F(FillersTest, TraysShareAPayout) {
    const struct {
        const char *trays, *shown;
    } cases[] = {
        {R"("_trays": [{"display": "a", "_preferredTokens": 2}, {"display": "b", "_preferredTokens": 2}])",
         "a(1 3 5)b(2 4)c()"},
        {R"("_trays": [{"display": "a"}, {"display": "b"}, {"display": "c", "_maxTokens": 1, "_priority": 1}])",
         "a(2 4)b(3 5)c(1)"},
        {R"("_trays": [{"display": "a", "_maxTokens": 1}, {"display": "b", "_maxTokens": 1}])", "a(1)b(2 3 4 5)c()"},
        {R"("_fillMode": "First", "_trays": [{"display": "a", "_maxTokens": 2}, {"display": "b", "_maxTokens": 5}])",
         "b(1 2 3 4 5)c()"},
        {R"("_fillMode": "All", "_trays": [{"display": "a"}, {"display": "c"}])", "a(1 2 3 4 5)b()c(1 2 3 4 5)"},
        {R"("_trays": [])", "a()b()c()"},
    };
    for (auto& [trays, expected] : cases) {
        Object& top = make(R"("MLDisplayFiller": {)" + std::string(trays) + "}");
        auto* filler = top.get<MLDisplayFiller>();
        TabulonMLPtr all = payout("27:1 14:2 power_ups/3:3 power_ups/4:4 10:5");
        for (int again = 0; again < 2; ++again) {
            filler->process(Value::box(all));
            EXPECT_EQ(this->trays(top), expected) << trays;
        }
    }
}

TEST_F(FillersTest, TheLayoutThatFitsIsShown) {
    Object& top = make(R"("MLDisplaySelector": {"_displays": [{"_minTokens": 3, "_maxTokens": 99, "_display": "b"},
                          {"_minTokens": 1, "_maxTokens": 2, "_display": "a"}]})");
    auto* selector = top.get<MLDisplaySelector>();
    selector->process(payout("27:1 14:2 10:3")->asArray());
    EXPECT_EQ(trays(top), "b(1 2 3)c()");
    selector->process(Json::write(payout("27:1")->asArray()));
    EXPECT_EQ(trays(top), "a(1)c()");
    selector->process("[]");
    EXPECT_EQ(trays(top), "a()c()");
}

/*
 * Pays rewards from a dialog to two counters and checks that each landing and each completion is
 * reported, whatever is destroyed meanwhile. open() builds the screen and hooks the claim button
 * to pay(), which starts one flight for each counter. Landings are tallied in maps by receiver and
 * compared with the expected totals, while a robot taps and lets time pass.
 */
#include "fx/flight/reward_flight.hpp"

#include "engine/template/template.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "fx/flight/receivers.hpp"
#include "fx/text/polishing_text_tween.hpp"
#include "tests/framework/ui_test.hpp"

// A dialog pays 20 coins and 5 power-ups, which fly to two counters of the screen behind it.
class RewardFlightTest : public UiTest {
protected:
    // Frames of a sixtieth of a second are fine enough to catch a bump or a half-counted label.
    RewardFlightTest() { Clock::current().useFake(1'800'000'000, 1 / 60.0); }

    static constexpr const char* screen = R"({"name": "screen", "size": [1920, 1080], "children": [
        {"name": "coins", "at": [-700, 480], "size": [200, 80],
         "AtoBReceiverAnimator": {"_icon": "icon", "_receivers": ["coins"]}, "children": [
            {"name": "icon", "Image": {}},
            {"name": "count", "Label": {}, "PolishingTextTween": {"_text": "count"}}]},
        {"name": "powers", "at": [700, 480], "size": [200, 80],
         "AtoBReceiverAnimator": {"_icon": "star", "_receivers": ["powers"]}, "children": [
            {"name": "star", "Image": {}},
            {"name": "owned", "Label": {}, "PolishingTextTween": {"_text": "owned"}}]},
        {"name": "dialog", "size": [900, 500], "Image": {}, "children": [
            {"name": "claim", "at": [0, -150], "size": [300, 100], "Image": {}, "Button": {}}]}]})";

    void open() {
        // open() runs many times within one test, and the tallies have to start from nothing for
        // each payment.
        landed.clear();
        completed.clear();
        Template::read("screen", screen)->copy(CanvasManager::GetLayer(CanvasManager::Layer::UI)).setName("screen");
        find("claim")->get<Button>()->onTap.add([this] {
            pay("coins", "count", 20);
            pay("powers", "owned", 5);
        });
    }
    void pay(const Text& receiver, const char* counter, int copies) {
        auto* label = find(counter)->get<PolishingTextTween>();
        label->setValue(0);
        RewardFlight{.art = "icons/any",
                     .from = find("claim"),
                     .receiver = receiver,
                     .copies = copies,
                     .onLanding =
                         [this, receiver, label = Ref(label)](int count) {
                             // A missing key starts at 0, so the first landing must report 1, the
                             // next 2 and so on: a skipped or repeated number fails here.
                             EXPECT_EQ(count, ++landed[receiver]);
                             if (label) label->setValue(count);
                         },
                     .onComplete = [this, receiver] { ++completed[receiver]; }}
            .start();
    }
    static Object* find(const char* name) { return Scene::current().find(name); }
    static size_t flying() { return CanvasManager::GetLayer(CanvasManager::Layer::TopMost)->childCount(); }

    std::map<Text, int> landed, completed;
    const std::map<Text, int> all{{"coins", 20}, {"powers", 5}}, once{{"coins", 1}, {"powers", 1}};
    Robot robot;
};

TEST_F(RewardFlightTest, CountersBumpAndRollUpWithTheLandings) {
    open();
    ASSERT_TRUE(robot.tap("claim"));
    // 20 coins and 5 power-ups are in the air straight after the tap.
    EXPECT_EQ(flying(), 25);
    ASSERT_TRUE(robot.waitFor([this] { return landed["coins"] >= 10; }));
    robot.run(0.03);
    EXPECT_GT(find("icon")->scale().x, 1.02f);
    std::string shown = find("count")->get<Label>()->text().string();
    // The label rolls towards the latest count, so with ten landed it may still show a smaller
    // number.
    EXPECT_THAT(shown, testing::AnyOf("5", "6", "7", "8", "9", "10")) << "still counting";

    ASSERT_TRUE(robot.waitFor([this] { return completed == once; }, 3));
    robot.run(0.3);
    EXPECT_EQ(landed, all);
    EXPECT_EQ(find("count")->get<Label>()->text(), "20");
    EXPECT_EQ(find("owned")->get<Label>()->text(), "5");
    EXPECT_EQ(find("icon")->scale(), (Vec2{1, 1}));
    EXPECT_EQ(flying(), 0);
}

TEST_F(RewardFlightTest, NothingIsLostWhenItsPlacesEnd) {
    // No object is called "everything", so find() gives null for it and the whole scene is
    // replaced instead.
    for (const char* victim : {"dialog", "coins", "screen", "everything"})
        for (double after : {0.0, 0.3, 1.2}) {
            SCOPED_TRACE(std::string(victim) + " after " + std::to_string(after));
            open();
            ASSERT_TRUE(robot.tap("claim"));
            // The three delays strike right after the tap, early in the flight and later on.
            robot.run(after);
            if (Object* found = find(victim))
                found->destroy();
            else
                Scene::current().load("next");
            robot.run(3);
            // The totals must be the same as for an undisturbed payment: landings that can no
            // longer be seen are counted too, and each completion comes once.
            EXPECT_EQ(landed, all);
            EXPECT_EQ(completed, once);
            EXPECT_EQ(flying(), 0);
            // When only the dialog or a counter was destroyed, the rest of the screen is still
            // there. It has to go at once, or the next round could find its objects by the same
            // names.
            if (Object* rest = find("screen")) rest->destroyNow();
        }
}

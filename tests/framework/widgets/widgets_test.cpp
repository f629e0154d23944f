/*
 * Runs the shared widgets through their time with the robot and checks what is visible and which
 * callbacks came. Each callback writes a word, so the string from take also shows the order of the
 * calls. Most tests copy templates from the content folder into the UI layer; the swapper test
 * writes its own templates and has its component report into the same string through a global
 * pointer.
 */
#include "engine/files/desktop_folder.hpp"
#include "framework/widgets/shared_background_fade.hpp"
#include "framework/widgets/shared_call_to_action.hpp"
#include "framework/widgets/shared_countdown_button.hpp"
#include "framework/widgets/shared_item_swapper.hpp"
#include "framework/widgets/shared_popup_text.hpp"
#include "framework/widgets/shared_progress_bar.hpp"
#include "framework/widgets/shared_quick_popup.hpp"
#include "framework/widgets/shared_timer_display.hpp"
#include "net/pipeline/server_time.hpp"
#include "tests/framework/ui_test.hpp"

namespace {
// The widgets as the game's content has them.
class WidgetsTest : public UiTest {
protected:
    // The base constructor has already written to the former resources; from here on they are read
    // from the content folder.
    WidgetsTest() { Files::useResources(std::make_unique<DesktopFolder>("content/")); }
    template <class T>
    T& make(const char* path) {
        return *Template::find(path)->copy(CanvasManager::GetLayer(CanvasManager::Layer::UI)).get<T>();
    }
    Action tells(const char* what) {
        return [this, what] { tell(what); };
    }
    static Object* found(const char* path) { return Scene::current().find(path); }
    Robot robot;
};
}  // namespace

TEST_F(WidgetsTest, ANoteRisesOnceAtATime) {
    auto& note = make<SharedPopupText>("shared/popupText");
    Label* text = note.object().getBelow<Label>();
    frames();
    EXPECT_FALSE(text->enabled());
    note.animateScrollUpAndFadeCustom(StringLocalized("first"));
    robot.run(0.5);
    float height = text->object().anchoredPosition().y;
    // Comes while the first note still rises and is dropped, not queued: the text stays "first",
    // and after the rise the label is hidden and back at height 0.
    note.animateScrollUpAndFadeCustom(StringLocalized("second"));
    EXPECT_EQ(text->text(), "first");
    EXPECT_GT(height, 5);
    robot.run(2);
    EXPECT_FALSE(text->enabled());
    EXPECT_EQ(text->object().anchoredPosition().y, 0);
}

TEST_F(WidgetsTest, PopUpsEndByThemselves) {
    SharedQuickPopUp::Make({960, 540}, "Copied!", {.callback = tells("copied")});
    // Made second but first to call back: the words below follow the order in which the pop-ups
    // end. With kill set to false it stays in the scene, the one FloatingText counted at the end.
    SharedQuickPopUp::Make({960, 540}, "", {.kill = false, .callback = tells("stays")});
    SharedQuickPopUp1::Make({960, 540}, "+5", 99, tells("points"));
    SharedQuickPopUp1::MakeAlt({960, 540}, {.duration = 1.6f}, "-5", -1, tells("loss"));
    SharedCallToAction::Make(StringLocalized("Go!"), tells("go"), 2);
    SharedQuickPopUp::Make({960, 540}, "gone", {.callback = tells("never")})->object().destroy();
    robot.run(3);
    EXPECT_EQ(take(), "stays copied loss points go ");
    EXPECT_EQ(Scene::current().findComponents<FloatingText>().size(), 1u);
}

TEST_F(WidgetsTest, AnOfferEndsInOneWay) {
    auto& offer = make<SharedCountDownButton>("shared/countDownButton");
    offer.initialize(tells("use"), tells("skip"), 10);
    offer.tapUse();
    EXPECT_EQ(take(), "") << "it has not begun";
    offer.startButtonCountDown();
    frames();
    EXPECT_TRUE(robot.tap("use"));
    // The offer was already used, so neither this tap nor the 12 seconds that follow, longer than
    // its 10, may add "skip ".
    offer.tapSkip();
    robot.run(12);
    EXPECT_EQ(take(), "use ");

    offer.startButtonCountDown();
    robot.run(3);
    // Starts the count anew. Had the first start gone on, it would have ended 7 seconds into the
    // next run. The new one is still open after 10.5 seconds and has ended by 11.5.
    offer.startButtonCountDown();
    robot.run(10.5);
    EXPECT_EQ(take(), "");
    robot.run(1);
    EXPECT_EQ(take(), "skip ");
}

TEST_F(WidgetsTest, ATimerCountsDownToZero) {
    auto& timer = make<SharedTimerDisplay>("shared/sharedTimerDisplay");
    Label* label = timer.object().getBelow<Label>();
    std::string shown;
    timer.setCountDown(ServerTime::get() + 3, [&] { tell("tick"); });
    for (int i = 0; i < 50; ++i) {
        // Adds a text just when it differs from the last one, so many frames of "3s" leave a
        // single "3s ".
        if (!shown.ends_with(label->text().string() + " ")) shown += label->text().string() + " ";
        frames();
    }
    EXPECT_EQ(shown, "3s 2s 1s 0s ");
    for (auto [data, visible] : {std::pair<Value, bool>{ServerTime::get() + 9, true}, {"soon", false}, {-1, false}}) {
        timer.process(data);
        EXPECT_EQ(timer.object().activeSelf(), visible);
    }
}

TEST_F(WidgetsTest, ABarIsNeverShorterThanItsEnds) {
    auto& bar = make<SharedProgressBar>("shared/sharedProgressBar");
    bar.object().setSize({216, 56});
    auto sprite = std::make_shared<Sprite>();
    sprite->slice = {16, 16, 15, 15};
    Object* fill = bar.object().child("bar");
    fill->get<Image>()->setSprite(sprite);
    // The track leaves 200 for the fill, and the sprite's ends need 16 + 16 = 32. So 0.01 would
    // give 2 but is raised to 32, 0.5 gives 100, and 1.5 is held at 200. At 0, further down, the
    // fill is hidden instead.
    for (auto [amount, width] : {std::pair{0.01f, 32.f}, {0.5f, 100.f}, {1.f, 200.f}, {1.5f, 200.f}}) {
        bar.setFillAmount(amount);
        EXPECT_FLOAT_EQ(fill->width(), width);
    }
    bar.object().setSize({416, 56});
    frames();
    EXPECT_FLOAT_EQ(fill->width(), 400) << "grows with its track";
    bar.tweenFillAmount(0, 0.3);
    robot.run(0.5);
    EXPECT_FALSE(fill->activeSelf());
}

TEST_F(WidgetsTest, OneBlockerAtATime) {
    SharedBackgroundFade::MakeModalBlocker();
    SharedBackgroundFade::MakeModalBlockerModal();
    // One call is enough for both requests: they are not counted, and no blocker may be left.
    SharedBackgroundFade::DestoryModalBlocker();
    EXPECT_EQ(found("modalBlocker(Clone)"), nullptr);
}

namespace {
// The registry creates SwappedIn, so the test can't hand it a string. This must be set before a
// template with SwappedIn is copied, as make writes through it.
std::string* made = nullptr;

class SwappedIn : public Component {
    REGISTERED_CLASS
public:
    void make(int32_t count, const Text& colour) { *made += std::to_string(count) + colour.string() + " "; }
};
// Registered by name so that it can be called with a template's values: the text "3" arrives as
// the number 3.
const ClassInfo SwappedIn::info("SwappedIn", &Component::info, makes<SwappedIn>(), {},
                                {method("make", &SwappedIn::make)});
}  // namespace

TEST_F(UiTest, ASwapperGivesItsPlaceAway) {
    made = &told;
    prefab("coin", R"({"name": "coin", "SwappedIn": {}})");
    // Here b swaps itself during the copy, and the coin takes its place at index 1. But c waits
    // for process, then keeps its object, gets the coin as a child and loses its swapper.
    Object& row = Template::read("row", R"({"name": "row", "children": [{"name": "a"}, {"name": "b",
        "SharedItemSwapper": {"_sharedTemplate": "coin", "_parameters": ["3", "red"]}}, {"name": "c", "Image": {},
        "SharedItemSwapper": {"_sharedTemplate": "coin", "_invokeOn": "Manual", "_replacementStrategy": "Child"}}]})")
                      ->copy();
    EXPECT_EQ(row.childAt(1)->name(), "coin(Clone)");
    EXPECT_EQ(row.childCount(), 3u);
    EXPECT_EQ(take(), "3red ");
    Object* last = row.childAt(2);
    last->get<SharedItemSwapper>()->process(7);
    EXPECT_EQ(take(), "7 ");
    EXPECT_NE(last->child("coin(Clone)"), nullptr);
    EXPECT_EQ(last->get<SharedItemSwapper>(), nullptr);
}

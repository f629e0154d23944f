/*
 * Drives the developer menu and the four-finger overlay with simulated taps, touches and keys in
 * the game's scene, then switches screens a hundred times while callbacks are pending. The fixture
 * fills the prefab table first; start() then loads the scene, adds the gear and makes the overlay
 * controller, so a test that wants another developer flag must set it before start(). Guest hands
 * one checking callback to timers, tweens, events and a server call, and the test fails if one of
 * them runs after the guest was destroyed.
 */
#include "engine/template/template.hpp"
#include "framework/dev/menu/modal_developer_menu.hpp"

#include "common/audio/music_player.hpp"
#include "common/localization/localizations.hpp"
#include "common/templates/templates.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/template/template.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/dev/overlay/developer_overlay_controller.hpp"
#include "framework/dev/overlay/profilers.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/screens/context.hpp"
#include "tests/framework/content_test.hpp"

namespace {
using testing::HasSubstr;

// The game's own scene with the lobby's gear, for a player who is a developer.
class DeveloperTest : public ContentTest {
protected:
    DeveloperTest()
        : ContentTest({{"modal_message", "modal/modalMessage"},
                       {"modal_developer_menu", "modal/modalDeveloperMenu"},
                       {"dev_console", "shared/developerOverlay"},
                       {"debug_menu", "shared/debugDialogItem"},
                       {"debug_message", "shared/debugDialogItem"}}) {
        Game::Me()->defaultRow()->set("dev", 1);
        // Of these three keys only debug_menu is given data below; nowhere has no row at all, and
        // the overlay test expects a single item.
        setData("dev_console", R"({"chicklets": ["debug_menu", "nowhere", "debug_message"]})");
        setData("debug_menu", R"({"key": "modal_developer_menu", "title": "Menu"})");
    }
    void start() {
        Game::start("scenes/Game");
        frames(3);
        // DeveloperOnly decides whether the gear stays. The copy is renamed to safe so that paths
        // such as safe/developer find it.
        Template::read("corner", R"({"name": "safe", "children": [{"name": "developer", "extends": "shared/lobbyKnob",
            "DeveloperOnly": {}, "Button": {"_tap": "openMenu"}}]})")
            ->copy(CanvasManager::GetLayer(CanvasManager::Layer::UI))
            .setName("safe");
        DeveloperOverlayController::MakeForDeveloper();
    }
    static void setData(const char* key, const char* data) { Helpers::GetPrefabRow(key)->set("data", data); }
    // Reports one touch per finger, 40 apart from x = 700, so four fingers lie at 700, 740, 780
    // and 820. Only then does a single frame pass, so they all arrive together. The ids are the
    // loop index, so a later call with another phase carries on the same touches.
    static void fingers(int count, Touch::Phase phase) {
        for (int i = 0; i < count; ++i) {
            InputAct act;
            act.touch = {i, phase, Vec2{700.0f + 40 * static_cast<float>(i), 20}, {}};
            Input::current().report(act);
        }
        FrameLoop::current().steps(1);
    }
    // Looks the menu up afresh on each call and is null while the overlay shows none, so it
    // doubles as the question whether it is open.
    static Object* menu() { return Scene::current().find("developerOverlay/safe/menu"); }
};

// The back key leads out one level at a time: the first press removes the panel and leaves the
// dialog, the second closes the dialog.
TEST_F(DeveloperTest, MenuOpensFromTheGearAndTheBackKeyLeadsOut) {
    start();
    ASSERT_TRUE(robot.tap("safe/developer"));
    ASSERT_TRUE(robot.waitFor([] { return open<ModalDeveloperMenu>() != nullptr; }));
    robot.run(1);
    auto* shown = open<ModalDeveloperMenu>();
    shown->openPanel("dev/fields");
    robot.run(0.2);
    EXPECT_NE(Scene::current().find("panelPlace/fields(Clone)"), nullptr);
    robot.press(Key::Back);
    robot.run(0.2);
    EXPECT_EQ(Scene::current().find("panelPlace/fields(Clone)"), nullptr);
    EXPECT_NE(open<ModalDeveloperMenu>(), nullptr);
    robot.press(Key::Back);
    robot.run(1);
    EXPECT_EQ(open<ModalDeveloperMenu>(), nullptr);
}

TEST_F(DeveloperTest, NobodyElseSeesTheMenu) {
    Game::Me()->defaultRow()->set("dev", 0);
    start();
    EXPECT_EQ(Scene::current().find("safe/developer"), nullptr);
    // The menu and the gesture are tried directly, since hiding the gear alone would still leave
    // these two ways in.
    ModalDeveloperMenu::Make();
    fingers(4, Touch::Phase::Began);
    frames(2);
    EXPECT_TRUE(MonoModal::OpenModals().empty());
    EXPECT_EQ(DeveloperOverlayController::current(), nullptr);
}

TEST_F(DeveloperTest, FourFingersOpenTheOverlayOnceAndItStays) {
    start();
    auto* overlay = DeveloperOverlayController::current();
    ASSERT_NE(overlay, nullptr);
    EXPECT_EQ(menu(), nullptr);
    fingers(4, Touch::Phase::Began);
    // Four fingers are down in this report too, yet the menu must neither close nor be made a
    // second time.
    fingers(4, Touch::Phase::Moved);
    ASSERT_NE(menu(), nullptr);
    EXPECT_EQ(menu()->child("items")->childCount(), 1u);  // the second key is not in the table
    fingers(4, Touch::Phase::Ended);
    frames(2);
    ASSERT_TRUE(robot.tap("items/debugDialogItem"));
    robot.run(1);
    EXPECT_NE(open<ModalDeveloperMenu>(), nullptr);
    robot.press(Key::BackQuote);
    frames(2);
    EXPECT_EQ(menu(), nullptr);

    Game::loadContext("contextWelcome");
    frames(4);
    // The same pointer and a count of one show that the controller outlived the switch and was not
    // made again beside itself.
    EXPECT_EQ(DeveloperOverlayController::current(), overlay);
    EXPECT_EQ(Scene::current().findComponents<DeveloperOverlayController>().size(), 1u);
    // One byte short of 5 * 1048576 = 5242880, so the result is cut down to 4 and not rounded to
    // 5.
    EXPECT_EQ(MemoryProfiler::convertToMegabytes(5242879), 4);
}

// What runs on a screen when another one is asked for.
class Guest : public Component {
    REGISTERED_CLASS
public:
    // Goes up in onCreated and down in onDestroyed, so 0 after a switch means that each guest
    // really was destroyed.
    static inline int awake = 0;

private:
    void onCreated() override { ++awake; }
    void onDestroyed() override {
        --awake;
        _gone = true;
    }
    // Starts many kinds of delayed work with the same check. Calls that take the guest or its
    // object are tied to it that way; the ones that take a bare callback get it wrapped in
    // whileAlive.
    void onStarted() override {
        auto here = [this] { EXPECT_FALSE(_gone); };
        TickingTimer(this, 0.1, here);
        afterSeconds(0.35, here);
        nextFrame(here);
        eachFrame([here] { return here(), true; });
        Game::DelayedCallback(whileAlive(this, here), 0.25);
        Game::WaitTillEndOfFrame(whileAlive(this, here));
        Localizations2::OnLanguageChanged->add(this, [here](int32_t) { here(); });
        tween::scaleTo(object(), 2, 0.4).loops(-1).onUpdate(here);
        tween::moveBy(object(), {10, 0}, 0.2).onComplete(here);
        ServerBase::send(ServerBase::Way::Sync, "Heartbeat", {},
                         whileAlive(this, [here](const ServerRequest&) { here(); }));
    }
    bool _gone = false;
};
const ClassInfo Guest::info("Guest", &Component::info, makes<Guest>());

TEST_F(DeveloperTest, AHundredSwitchesLeaveNothingBehind) {
    start();
    size_t objects = 0, motions = 0;
    // The remainders by 3, 4 and 5 repeat together only after 60 rounds, so a hundred rounds meet
    // every mix of extra menu, closing dialogs and waiting time.
    for (int i = 0; i < 100; ++i) {
        Object::make("guest", &Game::Context()->object()).add<Guest>();
        ModalMessage::Make(StringLocalized("okay"));
        if (i % 3 == 0) ModalDeveloperMenu::Make();
        // In every fifth round this is 0 frames, and the switch is asked for before the new guest
        // and dialogs have seen a frame.
        frames(i % 5);
        if (i % 4 == 0) MonoModal::CloseAll();  // which then are on their way out
        Game::loadContext("contextWelcome");
        frames(2);
        EXPECT_EQ(Guest::awake, 0);
        EXPECT_TRUE(MonoModal::OpenModals().empty());
        // Counted after the sixth switch, so that things made once and kept are already in; the 94
        // rounds that follow must add nothing.
        if (i == 5) objects = Scene::current().objectCount(), motions = Tweens::current().count();
    }
    EXPECT_EQ(Scene::current().objectCount(), objects);
    EXPECT_EQ(Tweens::current().count(), motions);
    EXPECT_EQ(Scene::current().findComponents<MusicPlayer>().size(), 1u);
    (*Localizations2::OnLanguageChanged)(1);
    seconds(1);
}
}  // namespace

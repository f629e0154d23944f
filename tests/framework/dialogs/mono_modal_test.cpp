/*
 * Checks how dialogs cover each other, close, come back and keep taps and the back key to
 * themselves while they move. The fixture's open() makes one from a small JSON prefab, note() lets
 * it report its closing and shown() lists the active ones; a test then steps time and compares the
 * gathered words. Timing is part of what is checked: a plain dialog tells onClose at once and an
 * animated one after its motion, while OnModalClose for a dialog that is closed for good follows
 * in a later frame.
 */
#include "framework/dialogs/mono_modal.hpp"

#include "base/time/random.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/files/memory_folder.hpp"
#include "engine/ui/button.hpp"
#include "framework/dialogs/modal_blocker.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"
#include "framework/input/event_mediator.hpp"
#include "tests/framework/ui_test.hpp"

namespace {
using Layer = CanvasManager::Layer;

class ModalTest : public UiTest {
protected:
    ModalTest() {
        prefab("small", R"({"name": "small", "MonoModal": {}, "ModalBlocker": {"_fadeBlocker": false}})");
        prefab("full", R"({"name": "full", "MonoModal": {"_isFullscreenModal": true}})");
        // The page reaches 300 to each side of the centre and the keeper lies from -800 to -600,
        // so there is a gap between them. The keeper takes taps that would otherwise fall on the
        // blocker and close the dialog. The cross fills a corner of the page.
        prefab("soft", R"({"name": "soft", "anchor": "stretch", "MonoModalAnimated": {"_modal": "page"},
                           "ModalBlocker": {"_closeOnBlockerTap": true},
                           "children": [{"name": "keeper", "at": [-700, 0], "size": [200, 400], "TapArea": {}},
                             {"name": "page", "size": [600, 400], "Image": {}, "children": [
                               {"name": "cross", "at": [250, 150], "size": [100, 100], "Image": {},
                                "Button": {"_tap": "close"}}]}]})");
        // Has no dialog component on purpose, for the test of what cannot be opened.
        prefab("panel", R"({"name": "panel"})");
    }
    // Layer and name are set in the first callback, which runs before the dialog is shown; the
    // second hands out the pointer. The result is null when the dialog never gets as far as the
    // second callback.
    MonoModal* open(const char* key, const char* name, Layer layer = Layer::Modal) {
        MonoModal* made = nullptr;
        MonoModal::Make([&](MonoModal& modal) { modal.setLayer(layer).object().setName(name); }, key,
                        [&](MonoModal& modal) { made = &modal; });
        return made;
    }
    void note(MonoModal& modal) {
        // The name is copied now, so the report does not depend on the object at the time of
        // closing.
        modal.onClose.add([this, name = modal.object().name()] { tell("-" + name.string()); });
    }
    // Dialogs that are covered stay in OpenModals but are inactive, so they are skipped here; the
    // names come in the order of that list.
    std::string shown() {
        std::string names;
        for (auto& modal : MonoModal::OpenModals())
            if (modal->object().active()) names += modal->object().name().string() + " ";
        return names;
    }
};
}  // namespace

TEST_F(ModalTest, AFullscreenDialogHidesWhatItCovers) {
    open("small", "a");
    open("small", "top", Layer::TopMost);
    open("small", "kept", Layer::DoNotDestroy);
    open("full", "F");
    // F lies on the Modal layer and hides a, but not top and kept on the other layers. G on
    // TopMost then hides top, F and b as well and spares only kept.
    EXPECT_EQ(shown(), "top kept F ");
    open("small", "b");
    MonoModal* high = open("full", "G", Layer::TopMost);
    EXPECT_EQ(shown(), "kept G ");

    high->close();
    frames();
    // The dialog a stays hidden, because F still covers it.
    EXPECT_EQ(shown(), "top kept F b ") << "what only the closed one had covered is back, on all layers";
}

TEST_F(ModalTest, AFullscreenDialogThatFadesShowsWhatLiesBelow) {
    prefab("book", R"({"name": "book", "MonoModalAnimated": {"_modal": "page", "_isFullscreenModal": true},
                       "children": [{"name": "page"}]})");
    open("small", "a");
    MonoModal* book = open("book", "book");
    EXPECT_EQ(shown(), "a book ");
    // What lies below may vanish only when the book has fully arrived, otherwise the fade would
    // show an empty screen behind it.
    seconds(0.4);
    EXPECT_EQ(shown(), "book ");
    EXPECT_TRUE(MonoModal::ScreenIsHidden());
    seconds(0.6);
    book->close();
    // After 0.2 seconds of leaving, a is still hidden; 0.3 seconds later it is back while the book
    // is still listed, so the book fades out over it.
    seconds(0.2);
    EXPECT_EQ(shown(), "book ");
    seconds(0.3);
    EXPECT_EQ(shown(), "a book ");
    EXPECT_FALSE(MonoModal::ScreenIsHidden());
}

TEST_F(ModalTest, FullscreenDialogsMayCloseInAnyOrder) {
    open("small", "a");
    MonoModal *first = open("full", "F"), *second = open("full", "G");
    // Closing F must not bring a back, since G still covers it. Only when the last cover goes may
    // a be shown.
    first->close();
    frames();
    EXPECT_EQ(shown(), "G ");
    second->close();
    frames();
    EXPECT_EQ(shown(), "a ");
}

TEST_F(ModalTest, ClosesOnceHoweverOftenItIsAsked) {
    MonoModal::OnModalClose->add([this](MonoModal& modal) { tell("gone-" + modal.object().name().string()); });
    MonoModal* plain = open("small", "plain");
    note(*plain);
    // The listener closes the dialog from within its own closing, which must neither loop nor
    // report twice.
    plain->onClose.add([=] { plain->close(); });
    plain->close();
    plain->close();
    EXPECT_EQ(take(), "-plain ");
    frames();
    EXPECT_EQ(take(), "gone-plain ");

    // A frame now takes 0.02 seconds. The helper seconds() counts ten frames to a second and would
    // fall short, so from here the robot runs the time.
    Clock::current().useFake(1'800'000'000, 0.02);
    Robot robot;
    auto* soft = dynamic_cast<MonoModalAnimated*>(open("soft", "soft"));
    note(*soft);
    soft->close();  // while it is still arriving
    robot.press(Key::Back);
    soft->close();
    EXPECT_EQ(take(), "") << "it is on its way out";
    robot.run(0.8);
    EXPECT_EQ(take(), "-soft gone-soft ");

    soft = dynamic_cast<MonoModalAnimated*>(open("soft", "soft"));
    note(*soft);
    soft->close();
    // Cuts short a motion that is already under way: onClose is told at once, the repeated call
    // adds nothing, and OnModalClose still waits for a later frame.
    soft->closeNoAnimation();
    soft->closeNoAnimation();
    EXPECT_EQ(take(), "-soft ");
    robot.run(1);
    EXPECT_EQ(take(), "gone-soft ");
    EXPECT_EQ(logged, "");
}

TEST_F(ModalTest, OddMomentsLeaveNothingBehind) {
    // Closing in the first callback means the second is never run, so made is not told.
    MonoModal::Make([](MonoModal& modal) { modal.close(); }, "small", [this](MonoModal&) { tell("made"); });
    EXPECT_EQ(take(), "") << "closed before it was shown";
    MonoModal::Make({}, "soft", [](MonoModal& modal) { modal.object().destroy(); });
    // Errors from either callback must reach the caller, and the half-made dialog must be gone
    // from its layer by the end of the test.
    EXPECT_THROW(MonoModal::Make([](MonoModal&) { throw GameError("no data"); }, "small"), GameError);
    EXPECT_THROW(MonoModal::Make({}, "soft", [](MonoModal&) { throw GameError("no data"); }), GameError);
    EXPECT_EQ(logged, "");
    // A prefab without a dialog component and a key without a prefab are both logged and not
    // thrown.
    MonoModal::Make("panel");
    MonoModal::Make("nowhere");
    EXPECT_THAT(logged, testing::AllOf(testing::HasSubstr("panel"), testing::HasSubstr("nowhere")));
    seconds(1);
    EXPECT_TRUE(MonoModal::OpenModals().empty());
    EXPECT_EQ(CanvasManager::GetLayer(Layer::Modal)->childCount(), 0u) << "a blocker would keep all taps";
}

TEST_F(ModalTest, ClosingManyGoesByAgeAndSparesTheUnlisted) {
    for (const char* name : {"a", "b", "c"}) note(*open("small", name));
    // Although it is a fullscreen dialog, being unlisted it hides none of the three, and CloseAll
    // passes it by.
    MonoModal::Make([this](MonoModal& modal) { note(modal.setAddToOpenModals(false)); }, "full");
    EXPECT_EQ(shown(), "a b c ");
    // One that closes another, and one that opens a new one meanwhile.
    MonoModal::OpenModals()[0]->onClose.add([] { MonoModal::OpenModals()[1]->close(); });
    MonoModal::OpenModals()[1]->onClose.add([this] { open("small", "new"); });
    // Closing a closes b through the listener, and b opens new. When the turn comes to b it is
    // already closed and is not told again, and new, which came during the round, is spared.
    MonoModal::CloseAll();
    EXPECT_EQ(take(), "-a -b -c ");
    frames();
    EXPECT_EQ(shown(), "new ");
    open("soft", "x");
    open("soft", "y");
    // The dialog new is noted as well, so closing it by mistake would add its name to the result.
    // The two animated ones are told newest first.
    for (auto& modal : MonoModal::OpenModals()) note(*modal);
    MonoModal::CloseModalsOfType<MonoModalAnimated>();
    seconds(0.8);
    EXPECT_EQ(take(), "-y -x ");
}

TEST_F(ModalTest, ARetainedDialogComesBack) {
    MonoModal* modal = open("small", "kept");
    note(*modal);
    MonoModal::OnModalOpen->add([this](MonoModal&) { tell("open"); });
    MonoModal::OnModalClose->add([this](MonoModal&) { tell("close"); });
    // Unlike a real closing, this tells onClose and OnModalClose at once, and the object lives on,
    // hidden. The second call must change nothing, and the same holds for restore() below.
    modal->closeAndRetain();
    modal->closeAndRetain();
    EXPECT_EQ(take(), "-kept close ");
    frames();
    EXPECT_EQ(shown(), "");
    modal->restore();
    modal->restore();
    EXPECT_EQ(take(), "open ");
    EXPECT_EQ(shown(), "kept ");
    EXPECT_EQ((*modal->data())["of"], "small");

    MonoModal* full = open("full", "F");
    // A retained fullscreen dialog still counts as a cover, so kept stays hidden until the real
    // close().
    full->closeAndRetain();
    EXPECT_EQ(shown(), "") << "it may come back";
    full->close();
    frames();
    EXPECT_EQ(shown(), "kept ");
}

TEST_F(ModalTest, PausesOfInputAddUp) {
    MonoModal* modal = open("soft", "soft");
    auto answers = [&] { return modal->rootCanvasGroup().interactable(); };
    // Both pauses hold at the same time, and each action may take back only its own. Calling first
    // twice counts once, so the second pause goes on holding until its 2 seconds are over; the
    // waits here make 1 + 1.2 = 2.2.
    Action first = modal->interactabilityPause(0), second = modal->interactabilityPause(2);
    seconds(1);
    EXPECT_FALSE(answers()) << "also when the dialog has arrived meanwhile";
    first();
    first();
    EXPECT_FALSE(answers());
    seconds(1.2);
    EXPECT_TRUE(answers());
    // This pause has already run out, so its action must do nothing, not even log.
    second();
    EXPECT_EQ(logged, "");
    // A resume without a pause is logged and leaves the count at zero, so the dialog still
    // answers.
    modal->interactabilityResume();
    EXPECT_THAT(logged, testing::HasSubstr("Less than 0"));
    EXPECT_TRUE(answers());
}

TEST_F(ModalTest, ADialogThatRisesOrSinksKeepsTapsFromWhatLiesBehind) {
    Clock::current().useFake(1'800'000'000, 0.02);
    Robot robot;
    Object& behind = Object::make("behind", CanvasManager::GetLayer(Layer::UI));
    behind.setSize({1920, 1080});
    behind.add<Image>();
    behind.add<Button>().onTap.add([this] { tell("behind"); });
    MonoModal* modal = open("soft", "soft");
    note(*modal);
    dynamic_cast<MonoModalAnimated*>(modal)->onLeaving.add([this] { tell("leaves"); });
    Object& page = *modal->object().child("page");
    // The centre of the 1920 by 1080 screen plus the place of the cross on the page, which gives
    // 1210, 690.
    constexpr Vec2 cross{960 + 250, 540 + 150};
    EXPECT_LT(page.anchoredPosition().y, -1080) << "out of sight, though no screen is open yet";
    robot.run(0.5);
    // The page is still rising, and the tap must reach neither the cross nor the button behind.
    robot.tapAt(cross);
    EXPECT_EQ(take(), "");
    robot.run(0.3);
    EXPECT_EQ(page.anchoredPosition(), Vec2{});
    EXPECT_EQ(page.rotation(), 0);

    // The first tap starts the leaving. The second comes 0.1 seconds later at the same spot and
    // must be swallowed, as it would hit the button behind.
    robot.tapAt(cross);
    robot.run(0.1);
    robot.tapAt(cross);
    EXPECT_EQ(take(), "leaves ") << "a hasty second tap is not for what lies behind";
    robot.run(0.3);
    EXPECT_LT(page.anchoredPosition().y, -90);
    // The page is on its way down but not yet closed, and taps already go through to what lies
    // behind; the report -soft comes only later.
    robot.tapAt(cross);
    EXPECT_EQ(take(), "behind ");
    robot.tapAt({960 - 700, 540});
    EXPECT_EQ(take(), "behind ") << "the keeper beside the page has faded";
    robot.run(0.3);
    EXPECT_EQ(take(), "-soft ");

    // This one closes without a motion, so nothing is left on the screen to catch a hasty second
    // tap. That tap is swallowed all the same, and 0.3 seconds later the button behind answers
    // again.
    prefab("sudden", R"({"name": "sudden", "MonoModal": {}, "children": [
        {"name": "cross", "at": [250, 150], "size": [100, 100], "Image": {}, "Button": {"_tap": "close"}}]})");
    note(*open("sudden", "sudden"));
    robot.tapAt(cross);
    robot.run(0.1);
    robot.tapAt(cross);
    EXPECT_EQ(take(), "-sudden ");
    robot.run(0.3);
    robot.tapAt(cross);
    EXPECT_EQ(take(), "behind ");
}

TEST_F(ModalTest, WhileADialogSinksBackIsForTheNextOneButNotForTheScreen) {
    Robot robot;
    open("soft", "below");
    open("soft", "above");
    robot.run(2);
    // Two presses are enough for the two dialogs; the third falls into the time in which they sink
    // and must still be taken.
    for (int quickly = 0; quickly < 3; ++quickly) {
        EXPECT_TRUE(EventMediator::takesEscape()) << "a browser would leave the page";
        robot.press(Key::Back);
    }
    robot.run(2);
    EXPECT_EQ(shown(), "");
    EXPECT_FALSE(EventMediator::takesEscape());

    open("small", "sudden");
    robot.press(Key::Back);
    EXPECT_EQ(shown(), "");
    EXPECT_TRUE(EventMediator::takesEscape()) << "a dialog that is gone at once was tapped twice as well";
    robot.run(2);
    EXPECT_FALSE(EventMediator::takesEscape());
}

TEST_F(ModalTest, ADialogSetsOffWhenItsFrameHasCome) {
    // A folder that can hold one picture back: while travels is true, comes() says that the
    // picture is still on its way.
    struct SlowLine : MemoryFolder {
        bool travels = true;
        bool comes(std::string_view name) override { return travels && name == "art/book.pix"; }
    };
    prefab("shared/gameWaits", R"({"name": "waits", "CanvasGroup": {}, "WaitingVeil": {}})");
    prefab("news", R"({"name": "news", "anchor": "stretch", "MonoModalAnimated": {"_modal": "page"},
        "children": [{"name": "page", "size": [600, 400], "children": [
            {"name": "paper", "size": [500, 300], "Image": {"_sprite": "book"}}]}]})");
    auto made = std::make_unique<SlowLine>();
    SlowLine& line = *made;
    // The new folder replaces the old one, so the prefabs written above and everything else must
    // be copied over before the exchange. The reference line stays valid after the move, since
    // only the ownership changes hands.
    for (const std::string& file : Files::resources().list("")) line.write(file, *Files::resources().read(file));
    line.write("art/atlas.json", R"({"pages": [{"file": "art/book.pix", "width": 8, "height": 8}],
        "pictures": {"book": {"page": 0, "x": 0, "y": 0, "w": 8, "h": 8}}})");
    Files::useResources(std::move(made));
    Robot robot;
    ASSERT_TRUE(open("news", "news")) << logged;
    Object& page = *Scene::current().find("page");
    robot.run(2);
    // Two seconds would be plenty for arriving, but the page stays below its place and the waiting
    // veil is shown as long as the picture travels.
    EXPECT_LT(page.anchoredPosition().y, -90);
    EXPECT_TRUE(Scene::current().find("waits"));
    line.travels = false;
    robot.run(1);
    EXPECT_EQ(page.anchoredPosition(), Vec2{});
    EXPECT_FALSE(Scene::current().find("waits"));

    line.travels = true;
    // A dialog destroyed while it waits must take the veil with it.
    open("news", "again")->object().destroy();
    robot.run(0.1);
    EXPECT_FALSE(Scene::current().find("waits"));
    EXPECT_EQ(logged, "");
}

TEST_F(ModalTest, ATapBesideItClosesTheDialog) {
    Robot robot;
    MonoModal* modal = open("soft", "soft");
    note(*modal);
    // The tap comes 0.15 seconds after opening, too early to count as a wish to close.
    robot.run(0.15);
    robot.tapAt({20, 20});
    seconds(1);
    EXPECT_EQ(take(), "") << "he tapped twice on what opens it";
    // A tap on the page itself must not close the dialog either.
    robot.tapAt({960, 540});
    Action release = modal->interactabilityPause();
    robot.tapAt({20, 20});
    EXPECT_EQ(take(), "") << "it was asked to wait";
    release();
    robot.tapAt({20, 20});
    robot.tapAt({20, 20});
    seconds(0.8);
    EXPECT_EQ(take(), "-soft ");
}

TEST_F(ModalTest, ScreensTakeTheirDialogsAlong) {
    open("full", "F");
    // Its closing is still under way when the scene changes, and it must go with the screen as
    // well.
    open("soft", "soft")->close();
    open("full", "kept", Layer::DoNotDestroy);
    Scene::current().load("Game");
    frames(2);
    EXPECT_EQ(shown(), "kept ");
    EXPECT_EQ(CanvasManager::GetLayer(Layer::Modal)->childCount(), 0u);
}

// What players, replies and timers do in any order: every dialog is told to be open and closed equally often, and
// leaves nothing on its layer.
TEST_F(ModalTest, AnyOrderOfEventsEndsWell) {
    int open = 0, made = 0;
    MonoModal::OnModalOpen->add([&](MonoModal&) { ++open; });
    MonoModal::OnModalClose->add([&](MonoModal&) { --open; });
    Random random;
    // A fixed seed makes a failing run repeat itself exactly.
    random.seed(7);
    // Must give a number below count, as it is used as an index; count may not be 0, which is why
    // the list is checked for being empty first.
    auto pick = [&](size_t count) { return static_cast<size_t>(random.integer(0, static_cast<int64_t>(count))); };
    const char* keys[] = {"small", "full", "soft"};
    std::vector<Ref<MonoModal>> retained;
    for (int step = 0; step < 3000; ++step) {
        // A copy, so a step that opens or closes dialogs does not disturb the list it picks from.
        auto all = MonoModal::OpenModals();
        MonoModal* some = all.empty() ? nullptr : all[pick(all.size())].get();
        switch (pick(9)) {
            case 0:
            case 1:
            case 2:
                if (all.size() > 12) break;
                // The counter open hides the fixture's method of that name, hence this->.
                this->open(keys[pick(3)], "x", pick(2) ? Layer::Modal : Layer::TopMost);
                ++made;
                break;
            case 3:
            case 4:
                if (some) some->close();
                break;
            case 5:
                if (auto* soft = dynamic_cast<MonoModalAnimated*>(some)) soft->closeNoAnimation();
                break;
            case 6:
                // Happens in about one of 90 steps, since emptying the list more often would leave
                // few dialogs to mix.
                if (pick(10) == 0) MonoModal::CloseAll();
                break;
            case 7:
                if (some && pick(2)) {
                    some->closeAndRetain();
                    // Kept as a Ref, which turns false when the dialog is destroyed, so it can be
                    // asked before restoring.
                    retained.emplace_back(some);
                } else if (!retained.empty() && retained.back())
                    retained.back()->restore();
                break;
            default:
                frames();
        }
    }
    // Retained dialogs are brought back first, so that CloseAll ends them too and the layers can
    // become empty.
    for (auto& modal : retained)
        if (modal) modal->restore();
    MonoModal::CloseAll();
    seconds(1);
    EXPECT_GT(made, 500);
    EXPECT_EQ(open, 0);
    EXPECT_TRUE(MonoModal::OpenModals().empty());
    for (Layer layer : {Layer::Modal, Layer::TopMost}) EXPECT_EQ(CanvasManager::GetLayer(layer)->childCount(), 0u);
    EXPECT_EQ(logged, "");
}

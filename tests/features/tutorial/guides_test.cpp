/*
 * Plays the guides that point at buttons, with a robot finger on a small screen, and checks what
 * the player can tap, where the hand stands and what remains afterwards. The fixture writes the
 * hand's template and makes the screen, whose buttons tell their names when tapped. A test then
 * plays a tutorial, lets time pass, taps, and reads the names and the ending in the order they
 * were told. What a guide changes on the screen is gathered by left(), which is empty when all has
 * been put back.
 */
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/tap_area.hpp"
#include "engine/ui/canvas.hpp"
#include "features/tutorial/guides/tapigator.hpp"
#include "features/tutorial/guides/tutorial_arrow.hpp"
#include "tests/features/tutorial/tutorial_fixture.hpp"

namespace {
using Zolvane::Tutorial::Tapigator;
using Zolvane::Tutorial::TutorialArrow;

// The hand's template must be written before a guide is played. Its image takes no taps, because
// the hand stands over the very button that is to be tapped.
class TutorialGuides : public TutorialTest {
protected:
    TutorialGuides() {
        Files::resources().write("templates/test/shared/tutorialHand.json", R"({"name": "hand", "children": [
            {"name": "rotator", "size": [100, 200], "pivot": [0.5, 1], "Image": {"_takesTaps": false}}]})");
        makeScreen();
        frames(2);
    }
    // Called again by a test that has destroyed the screen. The buttons differ on purpose: "yes"
    // has a scale other than 1, so that putting back a plain 1 would show, "late" begins inactive,
    // and "bare" has no Image of its own.
    void makeScreen() {
        screen = &Template::read("s", R"({"name": "s", "children": [
            {"name": "yes", "at": [-200, 0], "size": [100, 100], "scale": [0.8, 0.8], "Image": {}, "Button": {}},
            {"name": "no", "at": [200, 0], "size": [100, 100], "Image": {}, "Button": {}},
            {"name": "late", "at": [0, 200], "size": [100, 100], "active": false, "Image": {}, "Button": {}},
            {"name": "bare", "at": [0, -200], "size": [100, 100], "Button": {}}]})")
                      ->copy(CanvasManager::GetLayer(CanvasManager::Layer::UI));
        for (Object* button : screen->children())
            button->get<Button>()->onTap.add([this, button] { tell(button->name().view()); });
    }
    void tapOn(const char* name) { Robot().tapAt(screen->child(name)->toWorld({})); }

    // Everything that a guide may have changed.
    std::string left() {
        std::string all;
        const Object& root = Scene::current().root();
        if (blockers() > 0) all += "blocker ";
        if (!root.getAllBelow<TutorialArrow>(true).empty()) all += "hand ";
        for (Object* button : screen->children()) {
            // A Canvas on the button itself is the sign that it was lifted above the rest, as none
            // of them is made with one.
            if (button->get<Canvas>()) all += "lifted ";
            if (button->get<TapArea>()) all += "area ";
            // Compared exactly, so a scale that is only nearly back counts as changed.
            if (button->scale().x != (button->name() == "yes" ? 0.8f : 1.f)) all += "scale ";
        }
        if (AdPlayer::Paused()) all += "hold ";
        return all;
    }

    Object* screen = nullptr;
};

// more goes in behind the closing bracket of the steps and has to begin with a comma, as in ,
// "clearingMode": "Clear".
std::string guide(const std::string& taps, const std::string& more = "") {
    return R"({"kind": "Tapigator", "steps": [)" + taps + "]" + more + "}";
}
const std::string dimmedYes = R"({"pathString": "yes", "dimBackground": true})";
}  // namespace

TEST_F(TutorialGuides, KilledAtAnyMomentTheyLeaveTheScreenAsItWas) {
    const std::string guides[] = {
        guide(dimmedYes + R"(, {"pathString": "bare"})"),
        guide(
            R"({"pathString": "bare", "dimBackground": true, "behaviour": "Optional", "autoTap": true, "autoTapTime": 1})"),
        guide(R"({"pathString": "late"})"),
        R"({"kind": "BringForward", "steps": [{"targetString": "yes", "dimBackground": true}]},)" + forever,
        R"({"kind": "Dragigator", "moduleName": "Nobody", "steps": [{"pathString": "yes"}, {"pathString": "no"}]})"};
    // Five guides at six moments, thirty plays on one screen, so anything left by one play would
    // also disturb the next. The moments run from before the first frame to well after the hand
    // has come, and the guide that taps by itself after 1 second is killed both before and after
    // that.
    for (const std::string& each : guides)
        for (double after : {0., 0.05, 0.3, 0.7, 1.5, 4.}) {
            TutorialPtr played = tutorial("t", R"({"kind": "Blocker"},)" + each);
            played->play({}, Tutorial::Start::AtOnce);
            seconds(after);
            // The later kills come after a tap, which takes the guides that wait for "yes" past
            // their first step.
            if (after > 1) tapOn("yes");
            played->forceKill();
            // Time for whatever was fading or moving to finish, and for anything still scheduled
            // to show itself.
            seconds(0.5);
            EXPECT_EQ(left(), "") << each << after;
        }
    EXPECT_EQ(logged, "");
}

TEST_F(TutorialGuides, AForcedTapMeetsItsTargetAloneAndOnce) {
    // The tap by itself is set to 3 seconds. The player taps "yes" after about 1, so it would fall
    // due while "bare" is the target.
    tutorial("t", guide(R"({"pathString": "yes", "dimBackground": true, "autoTap": true, "autoTapTime": 3},)"
                        R"({"pathString": "bare", "sendMessages": true}, {"pathString": "no"})"))
        ->play(tellsEnd(), Tutorial::Start::AtOnce);
    seconds(1);
    EXPECT_EQ(Tapigator::CurrentTarget(), screen->child("yes"));
    EXPECT_EQ(screen->child("yes")->parent(), screen) << "it is lifted where it stands";
    // While a tap on "yes" is demanded, the button beside it gets nothing, so nothing is told.
    tapOn("no");
    EXPECT_EQ(take(), "");
    tapOn("yes");
    EXPECT_EQ(take(), "yes ");
    // About 5 seconds have passed since the start, well beyond the 3 of the first step. Had its
    // tap still come, "bare" would have been tapped and the target would be "no".
    seconds(4);
    EXPECT_EQ(Tapigator::CurrentTarget(), screen->child("bare")) << "the tap by itself came too late to count";
    tapOn("bare");
    tapOn("no");
    frames(2);
    EXPECT_EQ(take(), "bare no done ");
    seconds(0.5);
    EXPECT_EQ(left(), "");
}

TEST_F(TutorialGuides, AnOptionalTapLeavesThePlayerFreeAndCountsThoughItEndsItsTarget) {
    // Added after the listener that tells the name, so "yes" is told before the button destroys
    // itself. The guide must count the tap though its target is gone a moment later.
    screen->child("yes")->get<Button>()->onTap.add([this] { screen->child("yes")->destroy(); });
    tutorial("t", guide(R"({"pathString": "yes", "dimBackground": true, "behaviour": "Optional"})"))
        ->play(tellsEnd(), Tutorial::Start::AtOnce);
    seconds(1);
    tapOn("no");
    EXPECT_EQ(take(), "no ");
    tapOn("yes");
    frames(3);
    EXPECT_EQ(take(), "yes done ");

    tutorial("t", guide(R"({"pathString": "no", "behaviour": "Optional"})"))->play(tellsEnd(), Tutorial::Start::AtOnce);
    seconds(1);
    // An optional target that goes away untapped ends its step well, while a forced one is looked
    // for again.
    screen->child("no")->setActive(false);
    frames(5);
    EXPECT_EQ(take(), "done ") << "he chose something else";
}

TEST_F(TutorialGuides, ATargetIsWaitedForTenSecondsAndLookedForAgainWhenItGoes) {
    auto play = [&] { tutorial("t", guide(R"({"pathString": "late"})"))->play(tellsEnd(), Tutorial::Start::AtOnce); };
    play();
    // Just inside the ten seconds, and the target is shown before they are over.
    seconds(9);
    screen->child("late")->setActive(true);
    seconds(1);
    // The target goes after it was found. The guide lets go of it and finds the button of the same
    // name on the new screen.
    screen->destroy();
    frames(5);
    EXPECT_EQ(Tapigator::CurrentTarget(), nullptr);
    makeScreen();
    screen->child("late")->setActive(true);
    screen->child("late")->get<Button>()->setInteractable(false);
    seconds(1);
    EXPECT_EQ(Tapigator::CurrentTarget(), nullptr) << "it would not answer";
    screen->child("late")->get<Button>()->setInteractable(true);
    seconds(1);
    tapOn("late");
    frames(2);
    EXPECT_EQ(take(), "late done ");

    // Hidden again, so the second play begins without its target and runs past the ten seconds.
    screen->child("late")->setActive(false);
    play();
    seconds(11);
    EXPECT_EQ(take(), "refused ");
    EXPECT_THAT(std::exchange(logged, {}), testing::HasSubstr("\"late\" is not there"));
    EXPECT_EQ(left(), "");
}

TEST_F(TutorialGuides, WhoHadTappedSomethingElseBeforeItsFirstTapIsLetGo) {
    // The Ref lets the test close the same dialog later, in the second play.
    auto open = [] {
        auto& dialog = Object::make("dialog").add<MonoModal>();
        dialog.make();
        return Ref(&dialog);
    };
    for (const char* target : {"yes", "late"}) {  // the hand stands there, or not yet
        TutorialPtr played = tutorial(
            "t", guide(R"({"pathString": ")" + std::string(target) + "\"}") + "," + guide(R"({"pathString": "no"})"));
        // The first guide is still waiting for its tap when the dialog opens. That ends the whole
        // tutorial as refused, and the hand and the holds go with it.
        played->play(tellsEnd(), Tutorial::Start::AtOnce);
        seconds(1);
        Ref<MonoModal> dialog = open();
        seconds(0.3);
        EXPECT_EQ(take(), "refused ");
        EXPECT_EQ(left(), "");

        // The same tutorial is played a second time with the dialog already open. Now the closing
        // is the change, and it lets the player go just as the opening did.
        played->play(tellsEnd(), Tutorial::Start::AtOnce);
        dialog->close();
        seconds(0.3);
        EXPECT_EQ(take(), "refused ") << "that was where it began";
    }
    tutorial("t", guide(R"({"pathString": "yes"}, {"pathString": "no"})"))->play(tellsEnd(), Tutorial::Start::AtOnce);
    seconds(1);
    // Once the first tap has been made, a dialog no longer ends the tutorial, and the next target
    // can still be tapped.
    tapOn("yes");
    open();
    seconds(1);
    tapOn("no");
    frames(2);
    EXPECT_EQ(take(), "yes no done ") << "his tap was meant to open it";
}

TEST_F(TutorialGuides, WhatThePlayerHasTappedLongAgoIsPassedOver) {
    tutorial("t", guide(R"({"pathString": "late", "mayBeGone": true}, {"pathString": "yes"})"))
        ->play(tellsEnd(), Tutorial::Start::AtOnce);
    // Less than the ten seconds a target is otherwise waited for, yet the guide has already gone
    // on to "yes", because mayBeGone lets it give "late" up sooner.
    seconds(4);
    tapOn("yes");
    frames(2);
    EXPECT_EQ(take(), "yes done ");
}

TEST_F(TutorialGuides, OneHandFliesOnFromGuideToGuide) {
    tutorial("t",
             guide(dimmedYes) + "," + guide(R"({"pathString": "no"})", R"(, "clearingMode": "Clear")") + "," + forever)
        ->play({}, Tutorial::Start::AtOnce);
    // Found without a frame in between, since the first step begins within play. The pointer is
    // kept to tell the same hand from a new one.
    auto* hand = Scene::current().findComponent<TutorialArrow>();
    seconds(1);
    Vec2 there = hand->object().worldPosition();
    EXPECT_TRUE(screen->child("yes")->worldRect().contains(there));
    tapOn("yes");
    EXPECT_EQ(Scene::current().findComponent<TutorialArrow>(), hand);
    // The two buttons stand 400 apart, so right after the tap the hand is still nearer to the
    // first: it flies over and does not jump.
    EXPECT_LT(distance(hand->object().worldPosition(), there), 200);
    seconds(1);
    EXPECT_TRUE(screen->child("no")->worldRect().contains(hand->object().worldPosition()));
    tapOn("no");
    frames(2);
    // The second guide has "Clear" and takes the hand away, though the tutorial is still held by
    // its last step. The first had no such word and left the hand for its follower.
    EXPECT_EQ(Scene::current().findComponent<TutorialArrow>(), nullptr);
}

TEST_F(TutorialGuides, WhatIsBroughtForwardStaysSoUntilItIsTakenBack) {
    tutorial("t", R"({"kind": "BringForward", "steps": [{"targetString": "yes", "dimBackground": true}]},
                     {"kind": "Sleep", "duration": 3}, {"kind": "BringForward", "clearingMode": "Clear"},)" +
                      forever)
        ->play({}, Tutorial::Start::AtOnce);
    // The first look comes within the 3 seconds of the Sleep and the second after it. By then only
    // the hold on ads remains, because the tutorial is still running.
    seconds(2);
    EXPECT_THAT(left(), testing::HasSubstr("lifted"));
    seconds(3);
    EXPECT_EQ(left(), "hold ");
}

TEST_F(TutorialGuides, ADragIsShownAgainAndAgain) {
    tutorial(
        "t",
        R"({"kind": "Dragigator", "moduleName": "Nobody", "steps": [{"pathString": "yes"}, {"pathString": "no"}]})")
        ->play({}, Tutorial::Start::AtOnce);
    auto* hand = Scene::current().findComponent<TutorialArrow>();
    // The hand must be plainly visible and close to the button. Its place alone is not enough, as
    // it may stand there faded out.
    auto standsOn = [&](const char* name) {
        return hand->object().get<CanvasGroup>()->alpha() > 0.9f &&
               distance(hand->object().worldPosition(), screen->child(name)->worldPosition()) < 20;
    };
    for (int round = 0; round < 2; ++round) {
        EXPECT_TRUE(Robot().waitFor([&] { return standsOn("no"); }, 1.6)) << round;
        // Gives the hand time to leave "no". Without it the second round could be met by the same
        // arrival as the first.
        seconds(0.6);
    }
}

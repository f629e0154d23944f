/*
 * Plays tutorials the way a finger would, by looking for what the game points at and tapping there
 * through the robot. followHand takes one step: it prefers the hand, then a dialog that waits for
 * any tap, and falls back on the green button while a tutorial runs. followTutorial repeats this
 * until no tutorial is left, the time is up or the test has failed.
 */
#include "engine/draw/image.hpp"
#include "engine/input/pointers.hpp"
#include "engine/platform/profile.hpp"
#include "engine/ui/button.hpp"
#include "features/tutorial/guides/tapigator.hpp"
#include "features/tutorial/guides/tutorial_arrow.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "tests/journeys/support/journey.hpp"

using Zolvane::Tutorial::Tapigator;
using Zolvane::Tutorial::Tutorial;
using Zolvane::Tutorial::TutorialArrow;

namespace {
// The hand that shows the next tap.
TutorialArrow* pointingHand() {
    // Without the first test, a hand with no target would match while there is no current target
    // either.
    for (auto* hand : Scene::current().findComponents<TutorialArrow>())
        if (hand->target() && hand->target() == Tapigator::CurrentTarget()) return hand;
    return nullptr;
}

// It leads on.
Button* greenButton() {
    Button* found = nullptr;
    for (Button* button : Scene::current().findComponents<Button>()) {
        auto* image = button->object().get<Image>();
        if (!image || !image->sprite() || image->sprite()->name != "ui/button-primary" || !button->answers()) continue;
        // The topmost object at the centre must belong to the button, so one that lies under a
        // dialog is not chosen. If several qualify, the last found is taken.
        std::vector<Object*> there = Pointers::objectsAt(button->object().worldRect().centre());
        if (!there.empty() && there[0]->isBelow(&button->object())) found = button;
    }
    return found;
}

bool waitsForAnyTap() {
    return Scene::current().find("DialogTapBlocker") != nullptr;
}
}  // namespace

bool Journey::tapGreenButton() {
    Button* button = greenButton();
    if (button) robot.tapAt(button->object().worldRect().centre());
    return button != nullptr;
}

bool Journey::followHand(double seconds, Where where) {
    if (!robot.waitFor([] { return pointingHand() || waitsForAnyTap(); }, seconds))
        return !Tutorial::Running().empty() && tapGreenButton();
    if (!pointingHand()) {
        const PlatformProfile& screen = PlatformProfile::current();
        robot.tapAt({screen.width / 2, screen.height / 2});
        return true;
    }
    Vec2 fingertip;
    // Two looks 0.2 seconds apart must differ by less than 1 unit before the tap. A hand that
    // disappears ends the wait as well.
    robot.waitFor([&] {  // it flies there, and its target may still be moving
        Vec2 before = fingertip;
        run(0.2);
        TutorialArrow* hand = pointingHand();
        if (hand) fingertip = hand->object().worldPosition();
        return !hand || distance(before, fingertip) < 1;
    });
    Ref<Object> target = Tapigator::CurrentTarget();
    if (!target) return true;
    // The tap may destroy the target, so its path is read beforehand for the message.
    std::string name = target->path();
    robot.tapAt(fingertip);
    // The step has worked when the target is gone or the hand has been given another one.
    if (robot.waitFor([&] { return !target || Tapigator::CurrentTarget() != target.get(); }, 1)) return true;
    fail("the hand points at " + name + ", but a tap there does nothing", where);
    return false;
}

int Journey::followTutorial(double seconds, Where where) {
    int taps = 0;
    double end = now() + seconds;
    // A failure ends the loop, otherwise the same dead step would be tried until the time is up.
    // The time is only looked at between steps, so the last one may run past it.
    while (!Tutorial::Running().empty() && now() < end && !HasFailure())
        if (followHand(2, where)) ++taps;
    if (!Tutorial::Running().empty())
        fail("the tutorial " + Tutorial::Running().back()->name().string() + " does not end; it stands at step " +
                 std::to_string(Tutorial::Running().back()->playingStep()),
             where);
    return taps;
}

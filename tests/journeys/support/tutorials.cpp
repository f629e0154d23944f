#include "engine/platform/profile.hpp"
#include "features/tutorial/guides/tapigator.hpp"
#include "features/tutorial/guides/tutorial_arrow.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "tests/journeys/support/journey.hpp"

using Zolvane::Tutorial::Tapigator;
using Zolvane::Tutorial::Tutorial;
using Zolvane::Tutorial::TutorialArrow;

namespace {
// Where the fingertip lies, once it has arrived.
std::optional<Vec2> restingHand() {
    static Vec2 last;
    for (auto* hand : Scene::current().findComponents<TutorialArrow>()) {
        if (!hand->target() || hand->target() != Tapigator::CurrentTarget()) continue;
        Vec2 now = hand->object().worldPosition();
        if (distance(std::exchange(last, now), now) < 1) return now;
    }
    return {};
}

bool waitsForAnyTap() {
    return Scene::current().find("DialogTapBlocker") != nullptr;
}
}  // namespace

bool Journey::followHand(double seconds, Where where) {
    std::optional<Vec2> hand;
    if (!robot.waitFor([&] { return (hand = restingHand()) || waitsForAnyTap(); }, seconds)) return false;
    if (!hand) {
        const PlatformProfile& screen = PlatformProfile::current();
        robot.tapAt({screen.width / 2, screen.height / 2});
        return true;
    }
    run(0.3);  // as one looks before one taps
    Ref<Object> target = Tapigator::CurrentTarget();
    if (!target) return true;
    std::string name = target->path();
    robot.tapAt(*hand);
    if (robot.waitFor([&] { return !target || Tapigator::CurrentTarget() != target.get(); }, 1)) return true;
    fail("the hand points at " + name + ", but a tap there does nothing", where);
    return false;
}

int Journey::followTutorial(double seconds, Where where) {
    int taps = 0;
    double end = now() + seconds;
    while (!Tutorial::Running().empty() && now() < end)
        if (followHand(1, where)) ++taps;
    if (!Tutorial::Running().empty())
        fail("the tutorial " + Tutorial::Running().back()->name().string() + " does not end; it stands at step " +
                 std::to_string(Tutorial::Running().back()->playingStep()),
             where);
    return taps;
}

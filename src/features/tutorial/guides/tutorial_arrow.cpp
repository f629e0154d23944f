/*
 * Moves a pointing hand to a target and keeps it there. Each frame onFrame fades it in or out,
 * depending on whether it has a target, and moveCloser takes it a step towards the place that aim
 * works out afresh, so a moving target is followed. jump uses the same aim but skips the flight.
 */
#include "features/tutorial/guides/tutorial_arrow.hpp"

#include <cmath>

#include "base/time/clock.hpp"
#include "common/templates/templates.hpp"
#include "engine/draw/canvas_group.hpp"
#include "framework/canvas/transform_extensions.hpp"

namespace Zolvane::Tutorial {
const ClassInfo TutorialArrow::info("TutorialArrow", &Component::info, makes<TutorialArrow>());

namespace {
constexpr float restingTilt = 24, degreesPerSecond = 600, secondsToFade = 0.2f, degreesInRadian = 57.29578f;

// Where an arrow points that is drawn pointing up.
Vec2 directionOf(float degrees) {
    // Degrees turn against the clock: 0 gives (0, 1), up, and 90 gives (-1, 0), left.
    return {-std::sin(degrees / degreesInRadian), std::cos(degrees / degreesInRadian)};
}
}  // namespace

TutorialArrow* TutorialArrow::make(const Text& path) {
    Object* made = path.empty() ? nullptr : Helpers::CreateSceneObject(path);
    if (!made) return nullptr;
    TransformExtensions::SetCanvasLayer(*made, CanvasManager::Layer::DoNotDestroy);
    auto& group = made->get<CanvasGroup>() ? *made->get<CanvasGroup>() : made->add<CanvasGroup>();
    group.setTakesTaps(false);
    // Starts unseen; onFrame fades it in once there is a target.
    group.setAlpha(0);
    auto* arrow = made->get<TutorialArrow>();
    return arrow ? arrow : &made->add<TutorialArrow>();
}

Object& TutorialArrow::rotator() const {
    Object* child = object().child("rotator");
    return child ? *child : object();
}

// From the target's middle towards where the hand will lie, which is below it and to the right if the screen ends
// nowhere near. `rest` is how it is turned then.
Vec2 TutorialArrow::aim(float& rest) const {
    const Object& layer = *object().parent();
    Rect screen = layer.rect();
    Rect seen = _target->worldRect();
    Vec2 corner = layer.toLocal(seen.position()), half = (layer.toLocal(seen.end()) - corner) / 2;
    Vec2 middle = corner + half;
    // For a target beyond the edge the hand stays at the edge nearest to it.
    middle = {std::clamp(middle.x, screen.x, screen.endX()), std::clamp(middle.y, screen.y, screen.endY())};

    float length = rotator().height();
    // With a length of 200 and the screen ending at 500, a middle at 300 needs 440 and leaves the
    // hand on the right; at 400 it needs 540, so it goes to the left.
    rest = middle.x + length * 0.7f < screen.endX() ? restingTilt : -restingTilt;
    // No room below: 24 becomes 156 and -24 becomes -156, which puts the hand above but keeps its
    // side.
    if (middle.y - length < screen.y) rest = rest > 0 ? 180 - rest : -180 - rest;
    constexpr float outwards = 0.4f;
    // The tip lies a little off the middle, towards the hand. For half a size of (100, 50) and a
    // rest of 24 that is about 16 to the right and 18 down.
    return middle - directionOf(rest) * half * outwards + _positionOffset;
}

void TutorialArrow::jump() {
    if (!_target) return;
    float rest;
    object().setLocalPosition(aim(rest));
    rotator().setRotation(rest);
}

void TutorialArrow::onFrame() {
    auto* group = object().get<CanvasGroup>();
    float change = static_cast<float>(Clock::current().frameTime()) / secondsToFade;
    // A frame of 0.05 seconds changes the alpha by 0.25, so a full fade takes four.
    if (group) group->setAlpha(std::clamp(group->alpha() + (_target ? change : -change), 0.f, 1.f));
    moveCloser();
}

void TutorialArrow::moveCloser() {
    if (!_target || !object().parent()) return;
    float rest;
    Vec2 now = object().localPosition(), way = aim(rest) - now;
    auto seconds = static_cast<float>(Clock::current().frameTime());
    float most = SpeedModifier * seconds;
    if (way.length() >= most) {
        // In flight the tip goes ahead: for a way straight up this gives 0, for one to the right
        // -90.
        rotator().setRotation(std::atan2(-way.y, -way.x) * degreesInRadian + 90);
        object().setLocalPosition(now + way.unit() * most);
        return;
    }
    object().setLocalPosition(now + way);
    // The remainder picks the shorter way round: from 350 to 24 it is 34, not -326. At 0.02
    // seconds a frame allows 12 degrees, so that turn takes three frames.
    float turn = std::remainder(rest - rotator().rotation(), 360.f), fastest = degreesPerSecond * seconds;
    rotator().setRotation(rotator().rotation() + std::clamp(turn, -fastest, fastest));
}
}  // namespace Zolvane::Tutorial

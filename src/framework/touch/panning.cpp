/*
 * Turns finger positions into steps of a camera or an object, each step being the difference
 * between the last two points. When the finger leaves, applyMoment() makes a speed of them and
 * glide() repeats it frame by frame, ever slower. The panner and the waiting frame share that
 * speed, so a new touch can set it to zero.
 */
#include "framework/touch/panning.hpp"

#include <cmath>

#include "base/time/clock.hpp"
#include "framework/root/game.hpp"
#include "framework/touch/base_touch_manager.hpp"

namespace {
constexpr float push = 15;        // milliseconds of the last movement that one frame of gliding repeats
constexpr float friction = 0.9f;  // of the speed is left with each frame
constexpr float slowest = 0.5f;   // pixels a frame

bool holds(Vec2 point, int layerMask) {
    return !BaseTouchManager::raycastAll(point, layerMask).empty();
}

void move(Object& object, Vec2 way) {
    object.setWorldPosition(object.worldPosition() + way);
}

// The waiting call holds its own share of the moment, so a glide can outlast its panner; a moment
// set to zero ends it at the next frame.
void glide(const Ref<Object>& target, const std::shared_ptr<Vec2>& moment) {
    if (!target || *moment == Vec2{}) return;
    move(*target, *moment);
    *moment = *moment * friction;
    if (std::abs(moment->x) > slowest || std::abs(moment->y) > slowest)
        Game::WaitOneFrame([=] { glide(target, moment); });
}
}  // namespace

PanCamera::PanCamera(int controlLayerMask, Vec2 initialPosition, Vec2 axisMultiplier, Camera* translationTarget)
    : _controlLayerMask(controlLayerMask),
      _now(initialPosition),
      _before(initialPosition),
      _multiplier(axisMultiplier),
      _target(translationTarget) {}

void PanCamera::addPosition(Vec2 point) {
    _before = std::exchange(_now, point);
}

void PanCamera::panTo(Vec2 point) {
    addPosition(point);
    bool held = holds(_before, _controlLayerMask) && holds(_now, _controlLayerMask);
    // Before minus now, as Camera::move() shifts the map the other way: a finger going from x 100
    // to 110 gives -10, and the map goes 10 to the right.
    _delta = held ? (_before - _now) * _multiplier : Vec2{};
    if (_target) _target->move(_delta);
}

PanObject::PanObject(int controlLayerMask, Object& panningTarget, Vec2 initialPosition)
    : _controlLayerMask(controlLayerMask), _panningTarget(&panningTarget) {
    addPoint(initialPosition);
}

bool PanObject::addPoint(Vec2 point) {
    if (_moment) *_moment = {};  // a finger stops it
    // A point off the layers is not stored, so the next good one is measured from the last that
    // was.
    if (!holds(point, _controlLayerMask)) return false;
    if (_points.size() == 2) _points.erase(_points.begin());
    _points.push_back({point, Clock::current().gameTime()});
    return true;
}

void PanObject::panTo(Vec2 point) {
    if (addPoint(point) && _points.size() == 2 && _panningTarget)
        move(*_panningTarget, _points[1].place - _points[0].place);
}

void PanObject::applyMoment() {
    if (_points.size() < 2 || _points[0].place == _points[1].place) return;
    auto milliseconds = static_cast<float>((_points[1].time - _points[0].time) * 1000);
    if (milliseconds <= 0) return;
    // 30 pixels in 10 milliseconds give 30 * 15 / 10 = 45 pixels for the first frame, then 40.5.
    _moment = std::make_shared<Vec2>((_points[1].place - _points[0].place) * (push / milliseconds));
    glide(_panningTarget, _moment);
}

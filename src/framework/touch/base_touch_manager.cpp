/*
 * Turns the raw touches and wheel events of each frame into one followed touch and a zoom speed.
 * Wheel events are gathered as they arrive and used up in the next frame; two fingers are a pinch,
 * and any other number follows the first finger. The queries at the end find what lies under a
 * point and give way to a button on top.
 */
#include "framework/touch/base_touch_manager.hpp"

#include "base/time/clock.hpp"
#include "engine/input/pointers.hpp"
#include "engine/platform/profile.hpp"

const ClassInfo BaseTouchManager::info("BaseTouchManager", &Component::info, makes<BaseTouchManager>());

namespace {
constexpr float stillness = 0.1f;  // pixels that a tap may move

bool isButton(Object* object) {
    return Pointers::handlerOf(object, PointerHandler::Press) != nullptr;
}
}  // namespace

void BaseTouchManager::Touch::update(float seconds, Vec2 position) {
    _duration += seconds;
    _previousPosition = std::exchange(_position, position);
    // Adds up the path, while the type goes by the distance from the origin: 3 pixels right and 3
    // back make a path of 6 and a delta of 0, and the touch stays a drag if an update saw it away.
    _distance += ::distance(_previousPosition, _position);
    if (::distance(_origin, _position) > stillness) _touchType = TouchType::Drag;
}

Vec2 BaseTouchManager::Touch::updateDeltaInches() const {
    return updateDelta() / PlatformProfile::current().dpi;
}

// Following

void BaseTouchManager::onCreated() {
    Input::current().onAct.add(this, [this](const InputAct& act) {
        if (act.kind != InputAct::Kind::Wheel) return;
        _wheel += act.touch.moved.y;
        _zoomLocation = act.touch.position;
    });
}

void BaseTouchManager::onFrame() {
    // Taking the sum and clearing it makes a turn of the wheel count for one frame only.
    _zoomSpeed = std::exchange(_wheel, 0);
    const std::vector<::Touch>& fingers = Input::current().touches();
    // A touch that is being followed is neither updated nor ended during a pinch.
    if (fingers.size() == 2) return pinch(fingers[0], fingers[1]);
    _pinching = false;
    bool down = !fingers.empty() && fingers[0].phase < ::Touch::Phase::Ended;
    bool goesOn = _currentTouch && !fingers.empty() && fingers[0].id == _finger;
    // Also with its end: where frames take long, much of the way lies in the last one.
    if (goesOn) _currentTouch->update(static_cast<float>(Clock::current().frameTime()), fingers[0].position);
    if (goesOn && down) return;
    // Reached when the finger was lifted or another one is first now; in the latter case a new
    // touch begins in this same frame.
    if (_currentTouch) _lastTouch = std::exchange(_currentTouch, nullptr);
    if (!down) return;
    _finger = fingers[0].id;
    // Begins where the finger was before this frame's movement: at 100 after moving 4, the origin
    // is 96.
    _currentTouch = std::make_shared<Touch>(fingers[0].position - fingers[0].moved);
}

// Each pinch has its own middle, where it began.
void BaseTouchManager::pinch(const ::Touch& one, const ::Touch& other) {
    // Fingers that were 200 pixels apart and are now 212 add 12; moving together gives a negative
    // speed.
    _zoomSpeed +=
        distance(one.position, other.position) - distance(one.position - one.moved, other.position - other.moved);
    if (!std::exchange(_pinching, true)) _zoomLocation = (one.position + other.position) / 2;
}

// What lies there

bool BaseTouchManager::IsPointerOverUI() {
    std::vector<Object*> below = Pointers::objectsAt(Input::current().pointer());
    return !below.empty() && isButton(below[0]);
}

std::vector<Object*> BaseTouchManager::raycastAll(Vec2 point, int layerMask) {
    std::vector<Object*> hit = Pointers::objectsAt(point);
    if (!hit.empty() && isButton(hit[0])) return {};
    // Each layer is one bit: a mask of 8 keeps only layer 3, and -1 keeps them all.
    std::erase_if(hit, [&](const Object* object) { return (layerMask >> object->layer() & 1) == 0; });
    return hit;
}

Object* BaseTouchManager::raycast(const Touch* touch, int layerMask) const {
    if (!touch) touch = _currentTouch.get();
    std::vector<Object*> hit = touch ? raycastAll(touch->position(), layerMask) : std::vector<Object*>();
    return hit.empty() ? nullptr : hit[0];
}

#pragma once

#include <memory>

#include "engine/input/input.hpp"
#include "engine/scene/object.hpp"

// Follows one finger, or the mouse, from frame to frame, and measures how two fingers pinch. Base of whatever judges
// gestures over a whole area, no matter which buttons and lists lie there. What only wants to be tapped or dragged
// itself is a PointerHandler.
class BaseTouchManager : public Component {
    REGISTERED_CLASS
public:
    enum class TouchType : uint8_t { Tap, Drag };

    // One touch from its beginning on; all in the screen's pixels.
    class Touch {
    public:
        explicit Touch(Vec2 origin) : _origin(origin), _position(origin), _previousPosition(origin) {}
        void update(float seconds, Vec2 position);

        float duration() const { return _duration; }
        Vec2 origin() const { return _origin; }
        Vec2 position() const { return _position; }
        Vec2 previousPosition() const { return _previousPosition; }
        TouchType touchType() const { return _touchType; }  // a drag for good once it has moved
        float distance() const { return _distance; }        // the length of its path

        Vec2 delta() const { return _position - _origin; }
        Vec2 updateDelta() const { return _position - _previousPosition; }
        Vec2 updateDeltaInches() const;
        float movementSpeed() const { return _duration > 0 ? _distance / _duration : 0; }

    private:
        float _duration = 0, _distance = 0;
        Vec2 _origin, _position, _previousPosition;
        TouchType _touchType = TouchType::Tap;
    };
    using TouchPtr = std::shared_ptr<const Touch>;

    TouchPtr currentTouch() const { return _currentTouch; }
    const TouchPtr& lastTouch() const { return _lastTouch; }  // the one that ended last
    // By how much two fingers have moved apart in this frame, or the wheel was turned, and around which point.
    float zoomSpeed() const { return _zoomSpeed; }
    Vec2 zoomLocation() const { return _zoomLocation; }

    // Whether a finger or the mouse is over something that answers to it by itself, such as a button.
    static bool IsPointerOverUI();
    // What lies under a point on these render layers, the topmost first; nothing behind a button.
    static std::vector<Object*> raycastAll(Vec2 point, int layerMask = -1);
    // The topmost thing under the touch, or under the current one.
    Object* raycast(const Touch* touch = nullptr, int layerMask = -1) const;
    std::vector<Object*> raycastAllZoomLocation() const { return raycastAll(_zoomLocation); }

protected:
    // Who overrides these calls the base first.
    void onCreated() override;
    void onFrame() override;

private:
    void pinch(const ::Touch& one, const ::Touch& other);

    std::shared_ptr<Touch> _currentTouch;
    int _finger = 0;  // whose it is
    TouchPtr _lastTouch;
    float _zoomSpeed = 0, _wheel = 0;
    Vec2 _zoomLocation;
    bool _pinching = false;
};

#pragma once

#include <vector>

#include "framework/touch/camera.hpp"

// Both keep what lies under a finger under that finger while it moves. They are told of it in the screen's pixels, and
// only follow it over things on the given render layers; -1 means all.

// Moves a camera over a map.
class PanCamera {
public:
    PanCamera(int controlLayerMask, Vec2 initialPosition, Vec2 axisMultiplier = {1, 1},
              Camera* translationTarget = CameraFinder::Main());

    void addPosition(Vec2 point);  // moves nothing
    void panTo(Vec2 point);
    Vec2 inertia() const { return _delta; }  // how far the camera went last

private:
    int _controlLayerMask;
    Vec2 _now, _before, _delta;
    Vec2 _multiplier;
    Ref<Camera> _target;
};

// Moves an object, which can glide on when the finger has left it.
class PanObject {
public:
    PanObject(int controlLayerMask, Object& panningTarget, Vec2 initialPosition);

    bool addPoint(Vec2 point);  // false where there is nothing to hold on to
    void panTo(Vec2 point);
    void applyMoment();

private:
    struct Point {
        Vec2 place;
        double time;
    };
    int _controlLayerMask;
    Ref<Object> _panningTarget;
    std::vector<Point> _points;     // the last two
    std::shared_ptr<Vec2> _moment;  // pixels a frame, while it glides
};

#pragma once

#include "engine/motion/tween.hpp"
#include "engine/scene/object.hpp"

// Shows a curve: an object goes back and forth along it. The handles say, for each axis, how far along the way they
// lie.
class BezierTester : public Component {
    REGISTERED_CLASS
public:
    void Test();

private:
    Ref<Object> demoObject, curveTarget;
    float demoTime = 1.3f;
    Vec2 handle1Map, handle2Map{1, 1};
    Ref<Object> _mark1, _mark2;  // put where the handles are
    Tween _motion;
};

#pragma once

#include <vector>

#include "engine/motion/tween.hpp"
#include "engine/scene/object.hpp"

// Sparkles for a win: in pairs they climb both sides of the field that has won, and a ring of them circles the wheel.
class DailySpinSparkles : public Component {
    REGISTERED_CLASS
public:
    void init(const Object& wheel);
    void animateSlice();
    void animateCircle();
    void clear();

private:
    void climb(Object& left, Object& right, double delay);
    void layOutCircle();

    // Authored: where the field begins and ends, and what turns the ring.
    Ref<Object> _topMiddle, _topLeft, _topRight, _bottomMiddle, _spinner;

    std::vector<Ref<Object>> _sliceSparkles, _circleSparkles;
    float height = 0;  // the ring's radius
    bool _setup = false;
    Tween _round;
};

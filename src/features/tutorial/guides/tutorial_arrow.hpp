#pragma once

#include "engine/scene/object.hpp"

namespace Zolvane::Tutorial {
// The hand or arrow that flies to what a guide shows, and stays at it wherever it goes. What turns is its child
// "rotator", drawn pointing up with its tip at the pivot; it lies on the side where the screen has room for it. Without
// a target it fades.
class TutorialArrow : public Component {
    REGISTERED_CLASS
public:
    static constexpr float SpeedModifier = 2000;  // units of its layer in a second, at most

    // From a template, in the layer above everything. Fingers do not meet it.
    static TutorialArrow* make(const Text& path);

    void setTarget(Object* target) { _target = target; }
    Object* target() const { return _target.get(); }
    Vec2 offsetPosition() const { return _positionOffset; }
    void setOffsetPosition(Vec2 offset) { _positionOffset = offset; }
    void jump();  // to its target, at once

private:
    void onFrame() override;
    void moveCloser();
    Object& rotator() const;
    Vec2 aim(float& rest) const;

    Ref<Object> _target;
    Vec2 _positionOffset;
};
}  // namespace Zolvane::Tutorial

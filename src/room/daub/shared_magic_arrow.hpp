#pragma once

#include "engine/motion/sequence.hpp"
#include "framework/states/mono_state_machine.hpp"

class CanvasGroup;
class Particles;

// A quill that flies from a bow to a cell and leaves sparks behind. Unseen between two flights, it can be shot again.
class SharedMagicArrow : public MonoStateMachine {
    REGISTERED_CLASS
public:
    static SharedMagicArrow* Make(Object* target, Object* parent, const Text& key = "shared_magic_arrow");
    void initialize(Object* target, Object* parent);
    void initArrow(Object* target);  // back at its parent, it turns to this target
    Sequence fireArrow(double duration, Action callback = {});

private:
    void showFlying(bool flying);

    // Authored.
    Ref<Particles> _trail;
    Ref<CanvasGroup> _arrowCanvas;
    Ref<Object> _arrowTransform;  // points to the right
    float _arrowScaledownPoint = 0.75f, _arrowScaledownValue = 0.25f, _arrowScaledownDuration = 0.25f;

    Ref<Object> _arrowTarget, _arrowParent;
};

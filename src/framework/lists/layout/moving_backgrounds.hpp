#pragma once

#include "engine/motion/sequence.hpp"
#include "framework/states/mono_state_machine.hpp"

// Slides a row of objects into place one after another, for ever.
class ScrollingAnimator : public Component {
    REGISTERED_CLASS
public:
    Sequence startScroll();

private:
    void onStarted() override;
    float getRandomizedDelay(float delay) const;

    Ref<Object> _targetPosition;  // below which they move
    std::vector<Ref<Object>> _tweenTargets;
    float _tweenDelay = 0, _startDelay = 0, _delayVarience = 0;
    float _scrollSpeed = 1;  // seconds of one slide
};

// A background whose height follows some progress.
class SharedScrollingBackground : public MonoStateMachine {
    REGISTERED_CLASS
public:
    static SharedScrollingBackground* Make();
    SharedScrollingBackground& make();  // comes to its layer

    void setValue(float progress, double seconds, float min, float max);
    void pause() { _motion.pause(); }
    void play() { _motion.play(); }

private:
    Tween _motion;
};

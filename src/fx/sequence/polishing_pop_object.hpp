#pragma once

#include <memory>

#include "engine/scene/object.hpp"

// Pops an object so many times, with a pause between, and tells before and after each:
//   PolishingPopObject::Make()->setTargetObj(badge)->setAmount(3)->setAllDoneCallback(…)->play();
// Serves one play. When the object goes meanwhile, the pops end there, and the last callback still comes.
class PolishingPopObject : public std::enable_shared_from_this<PolishingPopObject> {
public:
    using Ptr = std::shared_ptr<PolishingPopObject>;

    static Ptr Make() { return std::make_shared<PolishingPopObject>(); }
    Ptr setTargetObj(Object* object);
    Ptr setAmount(int amount);
    Ptr setOnStepBeginCallback(Action callback);
    Ptr setOnStepDoneCallback(Action callback);
    Ptr setAllDoneCallback(Action callback);
    Ptr setDuration(double seconds);  // of growing, and again of shrinking
    Ptr setDelayBetweenSteps(double seconds);
    void play();

private:
    void step();
    void stepDone();

    Ref<Object> _targetObj;
    int _amount = 1, _done = 0;
    double _duration = 0.5, _delayBetweenSteps = 0.3;
    Action _onStepBegin, _onStepDone, _onAllDone;
};

#pragma once

#include "engine/scene/object.hpp"
#include "framework/core/promise.hpp"

// Pops an object so many times, with a pause between, and tells before and after each:
//   PolishingPopObject::Make()->setTargetObj(badge)->setAmount(3)->setAllDoneCallback(…)->play();
// Serves one play. When the object goes meanwhile, the pops end there, and the last callback still comes.
class PolishingPopObject : public std::enable_shared_from_this<PolishingPopObject> {
public:
    using Ptr = std::shared_ptr<PolishingPopObject>;

    static Ptr Make() { return std::make_shared<PolishingPopObject>(); }
    Ptr setTargetObj(Object* object) { return set(_targetObj, object); }
    Ptr setAmount(int amount) { return set(_amount, amount); }
    Ptr setOnStepBeginCallback(Action callback) { return set(_onStepBegin, std::move(callback)); }
    Ptr setOnStepDoneCallback(Action callback) { return set(_onStepDone, std::move(callback)); }
    Ptr setAllDoneCallback(Action callback) { return set(_onAllDone, Promise(std::move(callback))); }
    Ptr setDuration(double seconds) { return set(_duration, seconds); }  // of growing, and again of shrinking
    Ptr setDelayBetweenSteps(double seconds) { return set(_delayBetweenSteps, seconds); }
    void play();

private:
    template <class T, class U>
    Ptr set(T& member, U&& value) {
        member = std::forward<U>(value);
        return shared_from_this();
    }
    static void step(Ptr pop);
    static void stepDone(Ptr pop);

    Ref<Object> _targetObj;
    int _amount = 1, _done = 0;
    double _duration = 0.5, _delayBetweenSteps = 0.3;
    Action _onStepBegin, _onStepDone;
    Promise _onAllDone;
};

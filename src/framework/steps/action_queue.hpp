#pragma once

#include <deque>

#include "base/life/callback.hpp"
#include "base/value/text.hpp"

// Named steps, one after the other: each gets a call with which it goes on, at once or later. A queue runs once; steps
// may still be added while it runs. Whoever starts it keeps it until it has completed; a step that goes on later does
// nothing when the queue is gone.
class ActionQueue : public Tracked {
public:
    struct StepDefinition {
        Text stepId;
        std::function<void(Action next)> action;
    };

    ActionQueue() = default;
    explicit ActionQueue(std::vector<StepDefinition> initialSteps);

    Event<> onQueueStart;
    Event<const Text&> afterStepCompleted;  // the step's name
    Event<> onQueueComplete;

    void addStep(StepDefinition step) { _stepQueue.push_back(std::move(step)); }
    void addStep(const Text& stepId, std::function<void(Action next)> action) { addStep({stepId, std::move(action)}); }
    void start();
    // Drops what has not begun. The running step goes on to its end, and then the queue completes; `onQueueComplete`
    // comes at once, and again then.
    void clear();

    bool started() const { return _started; }
    bool completed() const { return _completed; }

private:
    void next();

    std::deque<StepDefinition> _stepQueue;
    StepDefinition _currentStep;
    bool _started = false, _completed = false;
};

#include "framework/steps/action_queue.hpp"

#include "common/settings/logging.hpp"

ActionQueue::ActionQueue(std::vector<StepDefinition> initialSteps)
    : _stepQueue(std::make_move_iterator(initialSteps.begin()), std::make_move_iterator(initialSteps.end())) {}

void ActionQueue::start() {
    if (_started) return Helpers::LogWarning("Trying to start action queue multiple times is not supported.");
    _started = true;
    Ref<ActionQueue> self(this);
    onQueueStart();
    if (self) next();
}

void ActionQueue::next() {
    if (_stepQueue.empty()) {
        _completed = true;
        return onQueueComplete();
    }
    _currentStep = std::move(_stepQueue.front());
    _stepQueue.pop_front();
    auto action = _currentStep.action;  // the next step may begin while this one is still on the stack
    action(once([self = Ref<ActionQueue>(this)] {
        if (self) self->afterStepCompleted(Text(self->_currentStep.stepId));
        if (self) self->next();
    }));
}

void ActionQueue::clear() {
    _stepQueue.clear();
    if (_started) onQueueComplete();
}

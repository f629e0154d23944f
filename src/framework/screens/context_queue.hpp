#pragma once

#include <deque>
#include <unordered_map>

#include "engine/scene/component.hpp"
#include "framework/core/hook.hpp"

// What a screen does as it opens, step by step: news, rewards, level-ups. Each step gets a call with which it goes on,
// from a dialog's end, a reply or a timer. The queue ends with its screen.
class ContextQueue : public Component {
    REGISTERED_CLASS
public:
    struct StepDefinition {
        Text step;
        std::function<void(Action next)> action;
    };

    static ContextQueue* Running();  // that of the open screen until it has completed, or none
    // The player has something better to do: the rest of the queue shows nothing by itself, nor does a roll call while
    // it runs. Each visit to the lobby begins with his own switch.
    static void disablePops(bool disable = true);
    static bool popsDisabled();

    Event<> onQueueStart;
    Event<const Text&> onQueueBeforeStep;
    Event<const Text&> onQueueAfterStep;
    Event<> onQueueComplete;

    // Also while the queue runs.
    void addStep(const Text& step, std::function<void(Action next)> action);
    // Asked before the step runs; who halts skips it.
    Hook& getHook(const Text& step) { return _hooks[step]; }

    bool completed() const { return _completed; }
    const StepDefinition& currentStep() const { return _next; }

protected:
    void onStarted() override;

    virtual void addSteps() = 0;
    virtual void doNext();
    virtual void startStep(const StepDefinition& step);
    virtual void completeStep(const StepDefinition& step);
    virtual void completeQueue();

    const std::deque<StepDefinition>& waitingSteps() const { return _queue; }

private:
    std::deque<StepDefinition> _queue;
    StepDefinition _next;
    std::unordered_map<Text, Hook> _hooks;
    bool _completed = false;
};

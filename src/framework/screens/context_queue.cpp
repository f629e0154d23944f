/*
 * Runs a screen's opening steps one after another from the front of a queue. doNext() takes a step
 * and lets its hook run or skip it; startStep() gives the action a call that finishes the step and
 * returns to doNext(), until the queue is empty and completes.
 */
#include "framework/screens/context_queue.hpp"

#include "base/life/callback.hpp"
#include "base/life/world.hpp"
#include "framework/screens/context.hpp"

const ClassInfo ContextQueue::info("ContextQueue", &Component::info, nullptr);

namespace {
PerWorld<bool> noMorePops;
}

ContextQueue* ContextQueue::Running() {
    auto* queue = Context::Get<ContextQueue>();
    return queue && !queue->completed() ? queue : nullptr;
}

void ContextQueue::disablePops(bool disable) {
    *noMorePops = disable;
}

bool ContextQueue::popsDisabled() {
    return *noMorePops;
}

void ContextQueue::addStep(const Text& step, std::function<void(Action next)> action) {
    _queue.push_back({step, std::move(action)});
}

void ContextQueue::onStarted() {
    addSteps();
    onQueueStart();
    doNext();
}

void ContextQueue::doNext() {
    if (ending()) return;
    if (_queue.empty()) return completeQueue();
    _next = std::move(_queue.front());
    _queue.pop_front();
    auto hook = _hooks.find(_next.step);
    if (hook == _hooks.end()) return startStep(_next);
    // The first call runs the step, the second skips it, and a skipped step raises neither the
    // before nor the after event.
    hook->second.run(whileAlive(this, [this] { startStep(_next); }), whileAlive(this, [this] { doNext(); }));
}

void ContextQueue::startStep(const StepDefinition& step) {
    auto action = step.action;  // `step` is the one in hand, which the next one replaces
    onQueueBeforeStep(step.step);
    // Works once, so a step that calls it twice does not push the queue past the following step.
    Action next = once(whileAlive(this, [this] {
        completeStep(_next);
        doNext();
    }));
    // A step that fails counts as finished, so it cannot hold up the rest.
    if (!guard("queue step", [&] { action(next); })) next();
}

void ContextQueue::completeStep(const StepDefinition& step) {
    onQueueAfterStep(step.step);
}

void ContextQueue::completeQueue() {
    // Set before the event, so handlers that ask completed() get true.
    _completed = true;
    onQueueComplete();
}

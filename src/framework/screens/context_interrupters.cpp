/*
 * Moves a screen between waiting for its opening queue, resting, and being taken over by an
 * interruptor. At rest it first asks the interruptors in order, then lets them all watch;
 * handOver() gives the screen to one, whose done call leads back to rest, where the asking starts
 * again.
 */
#include "framework/screens/context_interrupters.hpp"

#include "framework/screens/context_queue.hpp"

const ClassInfo ContextInterrupters::info("ContextInterrupters", &MonoStateMachine::info, makes<ContextInterrupters>());

class ContextInterrupters::StateQueueInProgress : public StateOf<ContextInterrupters> {
    void enter() override {
        ContextQueue* queue = get<ContextQueue>();
        if (!queue) throw GameError(_m->object().path() + " has interrupters, but no queue");
        if (queue->completed())
            toState<StateIdle>();
        else
            queue->onQueueComplete.add(this, [this] { toState<StateIdle>(); });
    }
};

class ContextInterrupters::StateIdle : public StateOf<ContextInterrupters> {
    void enter() override {
        for (auto& one : _m->_interuptors)
            if (one->shouldInterupt()) return _m->handOver(*one);
        // Set before the loop, so that exit() also stops the watching when an on() interrupts at
        // once. If the first of three does so, all three get off(), though two never got on().
        _watching = true;
        for (auto& one : _m->_interuptors) {
            one->on();
            if (exited()) return;  // its moment came at once
        }
    }
    void exit() override {
        if (!_watching) return;
        for (auto& one : _m->_interuptors) one->off();
    }
    bool _watching = false;
};

class ContextInterrupters::StateInterupted : public StateOf<ContextInterrupters> {
public:
    void handle(Interuptor& interuptor) {
        // whileHere ties the done call to this state, so a late one does not move the machine.
        interuptor.handle(whileHere([this] { toState<StateIdle>(); }));
    }
};

void ContextInterrupters::onCreated() {
    MonoStateMachine::onCreated();
    // Must come before the first state, since a queue that has already completed leads on to rest,
    // where the list is used.
    registerInteruptors();
    toState<StateQueueInProgress>();
}

void ContextInterrupters::addInteruptor(std::shared_ptr<Interuptor> interuptor) {
    interuptor->_screen = this;
    _interuptors.push_back(std::move(interuptor));
}

void ContextInterrupters::handOver(Interuptor& interuptor) {
    if (auto* state = toState<StateInterupted>()) state->handle(interuptor);
}

void ContextInterrupters::Interuptor::interupt() {
    // A call outside the resting state is dropped; shouldInterupt() gets its chance when the
    // screen rests again.
    if (_screen && _screen->state<StateIdle>()) _screen->handOver(*this);
}

/*
 * Calls ready() when the queue on the same object completes, or at once when there is none or it
 * has already completed.
 */
#include "framework/screens/context_state.hpp"

#include "framework/screens/context_queue.hpp"

const ClassInfo ContextState::info("ContextState", &MonoStateMachine::info, nullptr);

class ContextState::StateContextQueue : public StateOf<ContextState> {
    void enter() override {
        ContextQueue* queue = get<ContextQueue>();
        if (!queue || queue->completed()) return _m->ready();
        _waiting = queue->onQueueComplete.add(this, [this] {
            // Disconnects first, so that another completion cannot reach ready() again.
            _waiting.disconnect();
            _m->ready();
        });
    }
    ScopedConnection _waiting;
};

void ContextState::onCreated() {
    MonoStateMachine::onCreated();
    toState<StateContextQueue>();
}

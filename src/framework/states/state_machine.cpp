#include "framework/states/state_machine.hpp"

StateMachine::~StateMachine() {
    if (_state) _state->detach();
}

void StateMachine::toState(std::shared_ptr<State> next) {
    std::shared_ptr<State> old = _state;
    while (_state && !_state->exited()) _state->leave();  // `exit` may change the state as well
    if (old) StateBase::keepForNow(old);
    _state = next;
    next->attach(this);
    next->enter();
    onStateChanged(_state.get(), old.get());
}

void StateMachine::dispose() {
    auto state = std::exchange(_state, nullptr);
    if (!state) return;
    if (!state->exited()) state->leave();
    state->detach();
    StateBase::keepForNow(state);
}

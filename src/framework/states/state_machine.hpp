#pragma once

#include "framework/states/state_base.hpp"

// The pattern of MonoStateMachine for plain objects: mirrors of the server's data, offers, timed items. There are no
// frames and no child objects; a state acts on what it listens to. Machines are held by shared pointers.
class StateMachine : public Tracked {
public:
    class State : public StateBase {
    public:
        template <class M = StateMachine>
        M* machine() const {
            return ownerAs<M>();
        }
        template <class T>
        std::shared_ptr<T> toState();
    };
    // With the machine as its own class.
    template <class M>
    class StateOf : public State {
    protected:
        M* _m = nullptr;
        void attached() override { _m = this->template machine<M>(); }
    };

    ~StateMachine() override;

    // After each change: the current state, and the one before the change or none.
    Event<State*, State*> onStateChanged;

    // Answers the state that was asked for, though its `enter` may already have led on to another.
    template <class T>
    std::shared_ptr<T> toState() {
        auto made = std::make_shared<T>();
        toState(made);
        return made;
    }
    virtual void toState(std::shared_ptr<State> next);

    State* state() const { return _state.get(); }
    template <class T>
    T* state() const {
        return dynamic_cast<T*>(_state.get());
    }

    // Leaves the current state for good. A machine that merely goes away ends its state without its `exit`.
    virtual void dispose();

private:
    std::shared_ptr<State> _state;
};

template <class T>
std::shared_ptr<T> StateMachine::State::toState() {
    return machine() ? machine()->toState<T>() : nullptr;
}

#pragma once

#include <memory>

#include "base/life/callback.hpp"

// What the states of both kinds of machine have in common. Each change of state makes a new one; a state that was left
// is never used again. From that moment every Ref to it reads as none, so event handlers added with the state as their
// owner, and calls made with whileHere, end by themselves.
class StateBase : public Tracked, public std::enable_shared_from_this<StateBase> {
public:
    // May itself change the state.
    virtual void enter() {}
    virtual void exit() {}
    bool exited() const { return ending(); }

protected:
    // For timers, replies and animations: does nothing once the state was left, or its machine is on its way out.
    template <class Call>
    auto whileHere(Call call) {
        return whileAlive(_owner, whileAlive(this, std::move(call)));
    }
    // Runs also after the state was left, as long as its machine lives. It keeps the state, so the state must not keep
    // it.
    template <class Call>
    auto evenAfterExit(Call call) {
        return [self = shared_from_this(), machine = Ref<Tracked>(_owner),
                call = std::move(call)](auto&&... args) mutable {
            if (machine) call(std::forward<decltype(args)>(args)...);
        };
    }

    // The machine as its own class; none once it has ended. Throws GameError when it is of another class.
    template <class M>
    M* ownerAs() const {
        M* owner = dynamic_cast<M*>(_owner);
        if (_owner && !owner) throw GameError("this state belongs to another kind of machine");
        return owner;
    }

    // It has a machine now, and is about to be entered.
    virtual void attached() {}

private:
    friend class MonoStateMachine;
    friend class StateMachine;
    void attach(Tracked* owner) {
        _owner = owner;
        attached();
    }
    void leave() {
        endLife();
        exit();
    }
    // The machine has ended.
    void detach() {
        endLife();
        _owner = nullptr;
    }
    // Its code may still be running somewhere up the stack: it stays whole until the next frame.
    static void keepForNow(std::shared_ptr<StateBase> left);

    Tracked* _owner = nullptr;
};

#pragma once

#include <optional>

#include "engine/scene/object.hpp"
#include "framework/states/state_base.hpp"
#include "framework/states/state_class.hpp"

class Hook;
class MonoStateMachine;

// One state of a component; see MonoStateMachine.
class MonoState : public StateBase {
public:
    static const ClassInfo info;
    const ClassInfo* classInfo() const override { return &info; }

    // While the state is the current one.
    virtual void onFrame() {}

    // None once the machine has ended.
    template <class M = MonoStateMachine>
    M* machine() const {
        return ownerAs<M>();
    }
    // What the change of state brought along.
    const Value& parameters() const { return _parameters; }
    // The child object that shows this state, if any.
    Object* activeStateObject() const;

    // Asks the machine for another state; see there.
    template <class T>
    T* toState(const Value& parameters = {});
    // A component beside the machine.
    template <class T>
    T* get() const;

private:
    friend class MonoStateMachine;
    Value _parameters;
};

// Base of nearly every component that has more than one mood. Its states are classes of their own, nested in the
// component's class and defined in its source file:
//
//   class Shop::StateIdle : public StateOf<Shop> {
//       void enter() override { _m->showOffers(); }
//   };
//   toState<StateIdle>();
//
// Each state may have a child object that bears its name ("StateIdle"): the machine shows the current one's and hides
// the others. Whoever overrides one of the steps below calls the machine's own first.
class MonoStateMachine : public Component {
    REGISTERED_CLASS
public:
    using MonoState = ::MonoState;

    // After each change: the current state, and the one before the change; either may be none. When `enter` itself
    // changes the state, the inner change is told first.
    Event<MonoState*, MonoState*> onStateChanged;

    // Leaves the current state for a new one, also when it is of the same class. Answers the state that is current
    // afterwards; none when that is of another class, or when the change goes through the hook.
    template <class T>
    T* toState(const Value& parameters = {}) {
        return dynamic_cast<T*>(toState(StateClass::of<T>(), parameters));
    }
    virtual MonoState* toState(const StateClass& to, const Value& parameters = {});
    // By the name of a state that was registered for it, or of a child object that shows one.
    MonoState* toStateByName(std::string_view name, const Value& parameters = {});
    MonoState* toStateByIndex(int index, const Value& parameters = {});

    MonoState* state() const { return _state.get(); }
    // The current state if it is of this class.
    template <class T>
    T* state() const {
        return dynamic_cast<T*>(_state.get());
    }
    // Of its class, without the machine's; empty while there is no state.
    std::string_view stateName() const { return _state ? _stateClass.name : std::string_view(); }
    Object* activeStateObject() const { return _activeStateObject.get(); }
    // Shows the child object of this name and hides the others, without a change of state.
    void showStateObject(std::string_view name);

    // Is asked before each change and may put it off or refuse it. Once this was called, changes answer none.
    Hook& hookBeforeStateChange();

    // From now on follows another machine: each of its states leads to the one beside it in the list, all others to
    // `otherwise`, if that is given.
    using Binding = std::vector<std::pair<StateClass, StateClass>>;
    void bindToStateMachine(MonoStateMachine& other, Binding binding, std::optional<StateClass> otherwise = {});

    ~MonoStateMachine() override;

protected:
    void onCreated() override;
    void onEnabled() override;
    void onFrame() override;
    void onDestroyed() override;

private:
    MonoState* change(const StateClass& to, const Value& parameters);
    void leaveState();
    void toNamedState(const Text& name) { toStateByName(name); }

    std::vector<Ref<Object>> _stateObjects;

    std::shared_ptr<MonoState> _state;
    StateClass _stateClass{};
    Ref<Object> _activeStateObject;
    std::shared_ptr<Hook> _beforeStateChange;
    ScopedConnection _bound;
    bool _ended = false;
};

// Base of states that work on their machine: `_m`, valid until its destruction steps return.
template <class M>
class StateOf : public MonoState {
protected:
    M* _m = nullptr;
    void attached() override { _m = machine<M>(); }
};

inline Object* MonoState::activeStateObject() const {
    return machine() ? machine()->activeStateObject() : nullptr;
}
template <class T>
T* MonoState::toState(const Value& parameters) {
    return machine() ? machine()->toState<T>(parameters) : nullptr;
}
template <class T>
T* MonoState::get() const {
    return machine() ? machine()->object().template get<T>() : nullptr;
}

#include "framework/states/mono_state_machine.hpp"

#include "base/log/log.hpp"
#include "framework/core/hook.hpp"

const ClassInfo MonoState::info("MonoState", nullptr, makes<MonoState>());
const ClassInfo MonoStateMachine::info("MonoStateMachine", &Component::info, makes<MonoStateMachine>(),
                                       {field("_stateObjects", &MonoStateMachine::_stateObjects)},
                                       {method("toStateByName", &MonoStateMachine::toNamedState)});

StateClass StateClass::find(std::string_view machine, std::string_view name) {
    const ClassInfo* found = ClassInfo::find(std::string(machine) + "." + std::string(name));
    if (!found || !found->canMake() || !found->is(MonoState::info)) return {};
    std::string_view whole = found->name();
    return {whole.substr(whole.rfind('.') + 1), [found] { return found->make(); }};
}

MonoStateMachine::~MonoStateMachine() {
    if (_state) _state->detach();
}

// Changing

MonoState* MonoStateMachine::toState(const StateClass& to, const Value& parameters) {
    if (!_beforeStateChange) return change(to, parameters);
    _beforeStateChange->run(whileAlive(this, [this, to, parameters] { change(to, parameters); }), {});
    return nullptr;
}

MonoState* MonoStateMachine::change(const StateClass& to, const Value& parameters) {
    if (_ended) return nullptr;
    std::shared_ptr<MonoState> old = _state;
    leaveState();
    std::shared_ptr<MonoState> next(static_cast<MonoState*>(to.make()));
    _state = next;
    _stateClass = to;
    next->_parameters = parameters;
    next->attach(this);
    showStateObject(to.name);
    next->enter();
    onStateChanged(_state.get(), old.get());
    return _state.get();
}

void MonoStateMachine::leaveState() {
    if (_state) StateBase::keepForNow(_state);
    while (_state && !_state->exited()) _state->leave();  // `exit` may change the state as well
}

MonoState* MonoStateMachine::toStateByName(std::string_view name, const Value& parameters) {
    StateClass found = StateClass::find(classInfo()->name(), name);
    if (found.make) return toState(found, parameters);
    Log::error(object().path() + " has no state \"" + std::string(name) + "\"");
    return nullptr;
}

MonoState* MonoStateMachine::toStateByIndex(int index, const Value& parameters) {
    if (index < 0 || static_cast<size_t>(index) >= _stateObjects.size()) return nullptr;
    Object* shown = _stateObjects[static_cast<size_t>(index)].get();
    return shown ? toStateByName(shown->name(), parameters) : nullptr;
}

Hook& MonoStateMachine::hookBeforeStateChange() {
    if (!_beforeStateChange) _beforeStateChange = std::make_shared<Hook>();
    return *_beforeStateChange;
}

void MonoStateMachine::bindToStateMachine(MonoStateMachine& other, Binding binding,
                                          std::optional<StateClass> otherwise) {
    auto find = [binding = std::move(binding)](const StateClass& theirs) -> const StateClass* {
        for (auto& [from, to] : binding)
            if (from == theirs) return &to;
        return nullptr;
    };
    if (const StateClass* mine = other.state() ? find(other._stateClass) : nullptr) toState(*mine);
    _bound = other.onStateChanged.add(this, [this, &other, find, otherwise](MonoState*, MonoState*) {
        const StateClass* mine = find(other._stateClass);
        if (mine)
            toState(*mine);
        else if (otherwise)
            toState(*otherwise);
    });
}

// Child objects

void MonoStateMachine::showStateObject(std::string_view name) {
    for (size_t i = 0; i < _stateObjects.size(); ++i) {  // steps of the shown objects may change anything
        Object* object = _stateObjects[i].get();
        if (!object) continue;
        bool shown = object->name() == name;
        if (shown) _activeStateObject = object;
        object->setActive(shown);
    }
}

// Steps

void MonoStateMachine::onCreated() {
    for (auto& state : _stateObjects)
        if (state)
            state->setActive(false);
        else
            Log::error((object().parent() ? object().parent()->name().string() : "") + "." + object().name().string() +
                       " HAS A MISSING STATE!");
}

void MonoStateMachine::onEnabled() {
    if (_state) showStateObject(_stateClass.name);
}

void MonoStateMachine::onFrame() {
    if (auto state = _state) state->onFrame();
}

void MonoStateMachine::onDestroyed() {
    _bound.disconnect();
    leaveState();
    if (auto state = std::exchange(_state, nullptr)) state->detach();
    _ended = true;
}

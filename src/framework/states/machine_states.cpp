#include "framework/states/machine_states.hpp"

#include "engine/scene/scene.hpp"
#include "framework/states/mono_state_machine.hpp"

Map machineStates() {
    Map states;
    for (MonoStateMachine* machine : Scene::current().findComponents<MonoStateMachine>()) {
        Object& object = machine->object();
        std::string_view state = machine->stateName();
        states.set(object.name().string() + ":" + machine->classInfo()->name() + ":" + object.path(),
                   state.empty() ? "none" : state);
    }
    return states;
}

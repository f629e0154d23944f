#include "framework/core/machine_states.hpp"

#include "engine/scene/scene.hpp"
#include "framework/core/mono_state_machine.hpp"

namespace {
std::string nameOf(const Tracked* object) {
    const ClassInfo* info = object ? object->classInfo() : nullptr;
    return info ? info->name() : "none";
}
}  // namespace

Map machineStates() {
    Map states;
    for (MonoStateMachine* machine : Scene::current().findComponents<MonoStateMachine>()) {
        Object& object = machine->object();
        states.set(object.name().string() + ":" + nameOf(machine) + ":" + object.path(), nameOf(machine->state()));
    }
    return states;
}

#include "fx/tween/anchors.hpp"

#include <unordered_map>

#include "base/life/world.hpp"
#include "engine/scene/object.hpp"

namespace {
PerWorld<std::unordered_map<Text, Ref<Object>>> anchors;
}

void ABAnimation::PRegister(const Text& name, Object* object) {
    anchors->insert_or_assign(name, object);
}

Object* ABAnimation::PGet(const Text& name) {
    auto found = anchors->find(name);
    return found == anchors->end() ? nullptr : found->second.get();
}

bool ABAnimation::PExists(const Text& name) {
    return PGet(name) != nullptr;
}

Object* ABAnimation::PGetOrCreate(const Text& name, const Object& original) {
    if (Object* found = PGet(name)) return found;
    PRegister(name, &original.copy(original.inScene() ? original.parent() : nullptr));
    return PGet(name);
}

void ABAnimation::PDeregister(const Text& name) {
    anchors->erase(name);
}

void ABAnimation::PDestroy(const Text& name) {
    if (Object* object = PGet(name)) object->destroy();
    PDeregister(name);
}

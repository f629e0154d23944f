#include "framework/pools/mono_pooler.hpp"

#include <deque>

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "common/templates/templates.hpp"
#include "framework/pools/mono_poolable.hpp"

namespace {
struct Pools {
    Ref<Object> container;
    std::unordered_map<Text, std::deque<Ref<MonoPoolable>>> parked;  // by their templates' paths
};
PerWorld<Pools> pools;

MonoPoolable& poolable(Object& made, const Text& path) {
    auto* found = made.get<MonoPoolable>();
    if (!found) found = &made.add<MonoPoolable>();
    if (found->source.empty()) found->source = path;
    return *found;
}

// What was destroyed while it was parked is passed over.
MonoPoolable* takeParked(const Text& path) {
    auto& queue = pools->parked[path];
    while (!queue.empty()) {
        Ref<MonoPoolable> first = queue.front();
        queue.pop_front();
        if (first) return first.get();
    }
    return nullptr;
}
}  // namespace

Object& MonoPooler::PoolContainer() {
    if (!pools->container) {
        pools->container = &Object::make("Pooling");
        pools->container->setActive(false);
        pools->container->survive();
    }
    return *pools->container;
}

Object* MonoPooler::Get(const Text& prefabPath) {
    MonoPoolable* taken = takeParked(prefabPath);
    if (!taken) {
        Object* made = Helpers::CreateSceneObject(prefabPath);
        if (!made) {
            Log::error("nothing to take from the pool of " + prefabPath.string());
            return nullptr;
        }
        taken = &poolable(*made, prefabPath);
    }
    Object& object = taken->object();
    object.setParent(nullptr);
    taken->_parked = false;
    taken->didExitPool();
    object.setActive(true);
    return &object;
}

void MonoPooler::Return(Object* object) {
    auto* returned = object && !object->ending() ? object->get<MonoPoolable>() : nullptr;
    if (!returned || std::exchange(returned->_parked, true)) return;
    returned->didEnterPool();
    if (object->ending()) return;
    object->setActive(false);
    object->setParent(&PoolContainer());
    pools->parked[returned->source].push_back(returned);
}

void MonoPooler::Create(const Text& prefabPath) {
    Helpers::CreateSceneObject(prefabPath, [prefabPath](Object& made) {
        poolable(made, prefabPath);
        Return(&made);
    });
}

int MonoPooler::PoolSize(const Text& prefabPath) {
    auto& queue = pools->parked[prefabPath];
    std::erase_if(queue, [](auto& one) { return !one; });
    return static_cast<int>(queue.size());
}

#include "common/game/routine_runner.hpp"

#include "base/life/world.hpp"
#include "common/game/deferred.hpp"
#include "engine/scene/scene.hpp"

const ClassInfo RoutineRunner::info("RoutineRunner", &Component::info, makes<RoutineRunner>());

namespace {
PerWorld<Ref<RoutineRunner>> runner;
}

RoutineRunner& RoutineRunner::Make() {
    if (!*runner) {
        Object& object = Object::make("RoutineRunner");
        object.survive();
        *runner = &object.add<RoutineRunner>();
        Scene::current().setFirst(runner->get());
    }
    return **runner;
}

void RoutineRunner::onFrame() {
    Game::runNextFrameCalls();
}

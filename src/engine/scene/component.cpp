#include "engine/scene/component.hpp"

#include "engine/scene/routine_task.hpp"
#include "engine/scene/scene.hpp"

const ClassInfo Component::info("Component", nullptr, nullptr, {field("enabled", &Component::_enabled)},
                                {method("setEnabled", &Component::setEnabled), method("destroy", &Component::destroy)});

Component::~Component() = default;

void Component::create() {
    if (_created || ending()) return;
    _created = true;
    if (_steps) guard("creation step", [this] { onCreated(); });
}

void Component::run() {
    if (_running || ending() || !_created || !_enabled || !_object->active()) return;
    _running = true;
    if (_roles & Arranges) onLayoutChanged();
    if (!_steps) return;
    Scene& scene = Scene::current();
    if (!_started && !std::exchange(_queued, true)) scene._starting.push_back(this);
    if (_framed && !std::exchange(_listed, true)) scene._framed.push_back(this);
    guard("enabling step", [this] { onEnabled(); });
}

void Component::rest() {
    if (!_running) return;
    _running = false;
    if (_steps) guard("disabling step", [this] { onDisabled(); });
}

void Component::end() {
    rest();
    if (std::exchange(_created, false) && _steps) guard("destruction step", [this] { onDestroyed(); });
}

void Component::setEnabled(bool enabled) {
    if (_enabled == enabled) return;
    _enabled = enabled;
    if (!_object || ending()) return;
    if (enabled)
        run();
    else
        rest();
}

void Component::destroy() {
    if (ending()) return;
    endLife();
    std::erase(_object->_components, this);
    _object->collectRoles();
    _object->layoutChanged();
    Scene::current()._dyingComponents.push_back(this);
}

void Component::destroyNow() {
    destroy();
    end();
}

// Routines

void Routine::stop() {
    if (auto task = _task.lock()) task->call = nullptr;
    _task.reset();
}
bool Routine::waiting() const {
    auto task = _task.lock();
    return task && task->call && task->owner;
}

Routine Component::putOff(int phase, double seconds, std::function<bool()> call) {
    Routine routine;
    auto task =
        std::make_shared<Routine::Task>(Routine::Task{this, std::move(call), seconds, Clock::current().frameNumber()});
    Scene::current()._tasks[phase].push_back(task);
    routine._task = task;
    return routine;
}

namespace {
std::function<bool()> oneTime(Action call) {
    return [call = std::move(call)] {
        call();
        return false;
    };
}
}  // namespace

Routine Component::nextFrame(Action call) {
    return putOff(Scene::NextFrame, 0, oneTime(std::move(call)));
}
Routine Component::endOfFrame(Action call) {
    return putOff(Scene::EndOfFrame, 0, oneTime(std::move(call)));
}
Routine Component::afterSeconds(double seconds, Action call) {
    return putOff(Scene::NextFrame, seconds, oneTime(std::move(call)));
}
Routine Component::eachFrame(std::function<bool()> call) {
    return putOff(Scene::NextFrame, 0, std::move(call));
}

void Component::stopRoutines() {
    for (auto& tasks : Scene::current()._tasks)
        for (auto& task : tasks)
            if (task->owner == this) task->call = nullptr;
}

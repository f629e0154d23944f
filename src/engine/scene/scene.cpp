/*
 * Holds the queues through which components start, run each frame, carry out delayed calls and
 * end. Each phase drains or walks its own queue, and the steps it calls may add to the queues
 * meanwhile, so the loops either take a queue away whole or fix its length beforehand. Destroyed
 * objects and components are gathered first and deleted together at the end of runDestruction().
 */
#include "engine/scene/scene.hpp"

#include "base/life/world.hpp"
#include "engine/scene/routine_task.hpp"

namespace {
PerWorld<Scene> scenes;
}

Scene& Scene::current() {
    return *scenes;
}

Scene::Scene() : _root(std::make_unique<Object>("")) {
    _root->setPivot({0, 0});
    _root->_scene = this;
    _root->_active = true;
    _objects = 1;
}

// Members are destroyed in reverse order, the queues before _root, so the children are ended here
// while the queues still exist.
Scene::~Scene() {
    _root->destroyChildren();
    runDestruction();
}

void Scene::load(const Text& name) {
    _requested = name;
}

// The request is cleared before onBuild, so a load() made while building stays for the next call.
// The old objects are ended before the new ones are built.
void Scene::loadRequested() {
    if (_requested.empty()) return;
    _name = std::exchange(_requested, {});
    for (Object* object : _root->children())
        if (!object->_survives) object->destroy();
    runDestruction();
    onBuild(_name);
}

// For "content/prize" each active object named "content" is tried with child("prize"); a match
// that leads nowhere does not end the search. Children are pushed in reverse so that the first
// sibling is visited first.
Object* Scene::find(std::string_view path) const {
    std::string_view first = path.substr(0, path.find('/'));
    std::vector<Object*> open{_root.get()};
    while (!open.empty()) {
        Object* at = open.back();
        open.pop_back();
        if (at->_name == first) {
            Object* found = first.size() == path.size() ? at : at->child(path.substr(first.size() + 1));
            if (found && found->active()) return found;
        }
        for (size_t i = at->_children.size(); i-- > 0;)
            if (at->_children[i]->_active) open.push_back(at->_children[i]);
    }
    return nullptr;
}

// Components queued by a start step go into the emptied list and start within this same call.
void Scene::startNew() {
    while (!_starting.empty()) {
        auto starting = std::exchange(_starting, {});
        for (Component* component : starting) {
            component->_queued = false;
            if (component->ending() || !component->_running) continue;  // queued again when it runs
            component->_started = true;
            guard("start step", [&] { component->onStarted(); });
        }
    }
}

void Scene::runFrames() {
    auto step = [](Component* component) {
        if (component->_running && component->_started && component->_framed && !component->ending())
            guard("frame step", [&] { component->onFrame(); });
    };
    Component* first = _first.get();
    if (first) step(first);
    size_t count = _framed.size();  // whoever comes meanwhile starts in the next frame
    for (size_t i = 0; i < count; ++i)
        if (_framed[i] != first) step(_framed[i]);
    // One that is merely not running stays listed; clearing _listed marks those that leave.
    std::erase_if(_framed, [](Component* component) {
        if (component->_framed && !component->ending()) return false;
        component->_listed = false;
        return true;
    });
}

void Scene::runNextFrame() {
    runTasks(_tasks[NextFrame]);
}
void Scene::runEndOfFrame() {
    runTasks(_tasks[EndOfFrame]);
}

void Scene::runTasks(Tasks& tasks) {
    bool wholeFrames = &tasks == &_tasks[NextFrame];
    int64_t frame = Clock::current().frameNumber();
    size_t count = tasks.size();
    for (size_t i = 0; i < count; ++i) {
        // A call may add tasks and make the vector reallocate, so this holds the task itself, not
        // a reference into the vector.
        std::shared_ptr<Routine::Task> task = tasks[i];
        if (!task->call || !task->owner || (wholeFrames && task->since == frame)) continue;
        // The tolerance absorbs rounding: taking 0.1 from 1.0 ten times in doubles leaves about
        // 1.4e-16, which would otherwise cost another frame.
        if ((task->seconds -= Clock::current().frameTime()) > 1e-9) continue;
        bool again = false;
        auto call = task->call;  // it may stop itself
        guard("routine", [&] { again = call(); });
        if (!again) task->call = nullptr;
    }
    std::erase_if(tasks, [](auto& task) { return !task->call || !task->owner; });
}

void Scene::forgetEnded() {
    auto ended = [](Component* component) { return component->ending(); };
    std::erase_if(_starting, ended);
    std::erase_if(_framed, ended);
}

// End steps may destroy more, so rounds repeat until both queues are empty.
void Scene::runDestruction() {
    if (_dying.empty() && _dyingComponents.empty()) return;
    while (!_dying.empty() || !_dyingComponents.empty()) {
        auto components = std::exchange(_dyingComponents, {});
        auto objects = std::exchange(_dying, {});
        for (Component* component : components) component->end();
        for (Object* object : objects) object->runDestruction();
        _deadComponents.insert(_deadComponents.end(), components.begin(), components.end());
        _dead.insert(_dead.end(), objects.begin(), objects.end());
    }
    // Must precede the deletes, since it calls ending() on the listed components.
    forgetEnded();
    for (Component* component : std::exchange(_deadComponents, {})) delete component;
    for (Object* object : std::exchange(_dead, {})) delete object;
}

#pragma once

#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "engine/scene/object.hpp"

// All objects of a world. Runs their steps in the order that the frame loop asks for.
class Scene {
public:
    static Scene& current();

    Scene();
    ~Scene();

    // Everything stands below it.
    Object& root() { return *_root; }

    // Replaces everything but the survivors, at the beginning of the next frame; the last request counts.
    void load(const Text& name);
    const Text& name() const { return _name; }
    Event<const Text&> onBuild;  // builds the named scene's objects

    // Active objects only, depth first: by name, or by a path whose first name may stand anywhere.
    Object* find(std::string_view path) const;
    template <class T>
    T* findComponent() const {
        return _root->getBelow<T>();
    }
    template <class T>
    std::vector<T*> findComponents(bool alsoInactive = false) const {
        return _root->getAllBelow<T>(alsoInactive);
    }

    // The frame's phases, for the frame loop.
    void loadRequested();
    void startNew();
    void runFrames();
    void runNextFrame();
    void runEndOfFrame();
    void runDestruction();

    // This component's frame step comes before all others.
    void setFirst(Component* component) { _first = component; }

    size_t objectCount() const { return _objects; }

private:
    friend class Object;
    friend class Component;
    using Tasks = std::vector<std::shared_ptr<Routine::Task>>;
    enum Phase { NextFrame, EndOfFrame };
    void runTasks(Tasks& tasks);
    void forgetEnded();

    std::unique_ptr<Object> _root;
    Text _name, _requested;
    Ref<Component> _first;
    std::vector<Component*> _starting, _framed;
    std::vector<Object*> _dying, _dead;
    std::vector<Component*> _dyingComponents, _deadComponents;
    Tasks _tasks[2];
    size_t _objects = 0;
};

#pragma once

#include <string_view>
#include <vector>

#include "engine/scene/component.hpp"
#include "engine/scene/place.hpp"

class Scene;

enum class Placement { KeepLocal, KeepWorld };

// One thing in the scene: a name, a place, components and children, all of which it owns. Objects are made by copying
// templates, with Object::make, or by copying another object. Destroying is put off until the frame's work is done, but
// from the moment it is asked for nobody finds the object any more, and every Ref to it reads as none.
class Object final : public Place {
public:
    // An empty object in the scene; without a parent it stands at the top.
    static Object& make(const Text& name, Object* parent = nullptr);
    // A loose tree outside the scene, whose owner deletes it: prototypes.
    explicit Object(const Text& name);
    ~Object() override;

    static const ClassInfo info;
    const ClassInfo* classInfo() const override { return &info; }

    const Text& name() const { return _name; }
    void setName(const Text& name) { _name = name; }
    int layer() const { return _layer; }
    void setLayer(int layer) { _layer = layer; }

    // Tree. Later siblings lie on top.
    Object* parent() const { return _parent; }
    void setParent(Object* parent, Placement placement = Placement::KeepLocal);
    void adopt(std::unique_ptr<Object> child);  // builds a loose tree, in which no steps run
    size_t childCount() const { return _children.size(); }
    Object* childAt(size_t index) const { return index < _children.size() ? _children[index] : nullptr; }
    std::vector<Object*> children() const {
        return _children;
    }  // a list of its own: go through it and change what you like
    const std::vector<Object*>& liveChildren() const { return _children; }  // for passes that change nothing
    Object* child(std::string_view path) const;                             // "content/prize"
    size_t siblingIndex() const;
    void setSiblingIndex(size_t index);
    void toFront() { setSiblingIndex(SIZE_MAX); }
    void toBack() { setSiblingIndex(0); }
    bool isBelow(const Object* other) const;  // or the same
    std::string path() const;

    bool activeSelf() const { return _activeSelf; }
    bool active() const { return _active; }  // with everything above
    void setActive(bool active);
    void survive();  // stays when another scene is loaded; moves to the top

    void destroy();
    void destroyNow();  // its steps run within this call
    void destroyChildren();

    // A deep copy with all authored values, whose references within the tree lead to the copy. Its creation steps run
    // inside this call, unless the parent is inactive.
    Object& copy(Object* parent, const Text& name = {}) const;

    // Components. T may be a base class or an interface.
    template <class T>
    T& add();
    Component* add(const ClassInfo& kind);  // none when it is no component
    template <class T>
    T* get() const;
    template <class T>
    T* getAbove() const;  // on this object or the nearest above
    template <class T>
    T* getBelow() const;  // on this object or the first below that is active
    template <class T>
    std::vector<T*> getAllBelow(bool alsoInactive = false) const;
    std::vector<Component*> components() const { return _components; }
    const std::vector<Component*>& liveComponents() const { return _components; }
    // All roles that its components play.
    int roles() const { return _roles; }

    // Tells the layout that this object's wishes have changed.
    void layoutChanged();

    bool inScene() const { return _scene != nullptr; }

private:
    friend class Component;
    friend class Scene;
    friend class Place;
    void attach(Component* component);
    void detach();
    void updateActive();
    void spreadActive(bool above, std::vector<Component*>& woken, std::vector<Component*>& asleep);
    void spreadScene(Scene* scene);
    void endTree();
    void runDestruction();
    Object* duplicate() const;
    void fill(const Object& source);
    void forgetTwins() const;
    void collectRoles();
    template <class T>
    void gather(std::vector<T*>& found, bool alsoInactive) const;

    Text _name;
    Object* _parent = nullptr;
    Scene* _scene = nullptr;
    std::vector<Object*> _children;
    std::vector<Component*> _components;
    int _layer = 0;
    uint8_t _roles = 0;
    bool _activeSelf = true;
    bool _active = false;
    bool _survives = false;
};

template <class T>
T& Object::add() {
    T* made = new T;
    attach(made);
    return *made;
}
template <class T>
T* Object::get() const {
    for (Component* component : _components)
        if (T* fits = dynamic_cast<T*>(component)) return fits;
    return nullptr;
}
template <class T>
T* Object::getAbove() const {
    for (const Object* at = this; at; at = at->_parent)
        if (T* found = at->get<T>()) return found;
    return nullptr;
}
template <class T>
T* Object::getBelow() const {
    if (T* found = get<T>()) return found;
    for (Object* child : _children)
        if (child->_activeSelf)
            if (T* found = child->getBelow<T>()) return found;
    return nullptr;
}
template <class T>
void Object::gather(std::vector<T*>& found, bool alsoInactive) const {
    for (Component* component : _components)
        if (T* fits = dynamic_cast<T*>(component)) found.push_back(fits);
    for (Object* child : _children)
        if (alsoInactive || child->_activeSelf) child->gather(found, alsoInactive);
}
template <class T>
std::vector<T*> Object::getAllBelow(bool alsoInactive) const {
    std::vector<T*> found;
    gather(found, alsoInactive);
    return found;
}

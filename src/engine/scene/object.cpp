#include "engine/scene/object.hpp"

#include "base/log/log.hpp"
#include "engine/scene/scene.hpp"

const ClassInfo Object::info("Object", nullptr, nullptr, {},
                             {method("setActive", &Object::setActive), method("destroy", &Object::destroy)});

Object::Object(const Text& name) : _name(name) {}

Object::~Object() {
    for (Component* component : _components) delete component;
    for (Object* child : _children) delete child;
    if (_scene) --_scene->_objects;
}

Object& Object::make(const Text& name, Object* parent) {
    Object* made = new Object(name);
    made->setParent(parent ? parent : &Scene::current().root());
    return *made;
}

// Tree

void Object::setParent(Object* parent, Placement placement) {
    Scene& scene = Scene::current();
    if (!parent) parent = &scene.root();
    if (parent == _parent || ending()) return;
    if (parent->ending()) throw GameError("the new parent of " + path() + " is being destroyed");
    if (parent->isBelow(this)) throw GameError(path() + " cannot hang below itself");
    Affine before = placement == Placement::KeepWorld ? world() : Affine{};
    detach();
    _parent = parent;
    parent->_children.push_back(this);
    moved();
    if (placement == Placement::KeepWorld) setWorld(before);
    spreadScene(parent->_scene);
    parent->layoutChanged();
    if (stretched()) tellLayouts();
    updateActive();
}

void Object::adopt(std::unique_ptr<Object> child) {
    child->_parent = this;
    _children.push_back(child.release());
}

void Object::detach() {
    if (!_parent) return;
    std::erase(_parent->_children, this);
    _parent->layoutChanged();
    _parent = nullptr;
    moved();
}

void Object::spreadScene(Scene* scene) {
    if (_scene == scene) return;
    if (_scene) --_scene->_objects;
    _scene = scene;
    if (_scene) ++_scene->_objects;
    for (Object* child : _children) child->spreadScene(scene);
}

Object* Object::child(std::string_view path) const {
    size_t end = path.find('/');
    std::string_view first = path.substr(0, end);
    for (Object* child : _children)
        if (child->_name == first) {
            if (end == path.npos) return child;
            if (Object* found = child->child(path.substr(end + 1))) return found;
        }
    return nullptr;
}

size_t Object::siblingIndex() const {
    if (!_parent) return 0;
    return static_cast<size_t>(std::find(_parent->_children.begin(), _parent->_children.end(), this) -
                               _parent->_children.begin());
}

void Object::setSiblingIndex(size_t index) {
    if (!_parent) return;
    auto& siblings = _parent->_children;
    std::erase(siblings, this);
    siblings.insert(siblings.begin() + static_cast<ptrdiff_t>(std::min(index, siblings.size())), this);
    _parent->layoutChanged();
}

bool Object::isBelow(const Object* other) const {
    for (const Object* at = this; at; at = at->_parent)
        if (at == other) return true;
    return false;
}

std::string Object::path() const {
    if (!_parent || !_parent->_parent) return _name.string();
    return _parent->path() + "/" + _name.string();
}

void Object::layoutChanged() {
    if (_roles & (Component::Arranges | Component::Measures))
        for (Component* component : _components) component->onLayoutChanged();
    if (_parent && (_parent->_roles & (Component::Arranges | Component::Measures)))
        for (Component* component : _parent->_components) component->onLayoutChanged();
}

// Active or not

void Object::setActive(bool active) {
    if (_activeSelf == active) return;
    _activeSelf = active;
    if (_parent) layoutChanged();
    updateActive();
}

// Steps may change the tree; so what is to be told is listed first, and each is asked again when its turn comes.
void Object::updateActive() {
    std::vector<Component*> woken, asleep;
    spreadActive(_parent ? _parent->_active : false, woken, asleep);
    for (Component* component : asleep)
        if (!component->_object->_active) component->rest();
    for (Component* component : woken)
        if (component->_object->_active) component->create();
    for (Component* component : woken) component->run();
}

void Object::spreadActive(bool above, std::vector<Component*>& woken, std::vector<Component*>& asleep) {
    bool now = above && _activeSelf;
    if (now == _active) return;
    _active = now;
    auto& told = now ? woken : asleep;
    told.insert(told.end(), _components.begin(), _components.end());
    for (Object* child : _children) child->spreadActive(now, woken, asleep);
}

void Object::survive() {
    setParent(nullptr, Placement::KeepWorld);
    _survives = true;
}

// End

void Object::destroy() {
    if (ending()) return;
    detach();
    endTree();
    Scene::current()._dying.push_back(this);
}

void Object::destroyNow() {
    destroy();
    runDestruction();
}

void Object::destroyChildren() {
    for (Object* child : children()) child->destroy();
}

void Object::endTree() {
    endLife();
    for (Component* component : _components) component->endLife();
    for (Object* child : _children) child->endTree();
}

void Object::runDestruction() {
    for (Component* component : components()) component->end();
    for (Object* child : children()) child->runDestruction();
}

// Copies

Object& Object::copy(Object* parent, const Text& name) const {
    struct Twins {
        const Object& source;
        ~Twins() { source.forgetTwins(); }
    };
    Object* made;
    {
        Twins twins{*this};
        std::unique_ptr<Object> whole(duplicate());
        whole->fill(*this);
        made = whole.release();
    }
    if (!name.empty()) made->_name = name;
    made->setParent(parent);
    return *made;
}

Object* Object::duplicate() const {
    auto made = std::make_unique<Object>(_name);
    made->copyPlace(*this);
    made->_layer = _layer;
    made->_activeSelf = _activeSelf;
    made->_roles = _roles;
    if (lifeIfAny()) lifeIfAny()->twin = made.get();
    made->_components.reserve(_components.size());
    for (Component* component : _components) {
        auto* twin = static_cast<Component*>(component->classInfo()->make());
        if (!twin) throw GameError(std::string(component->classInfo()->name()) + " cannot be copied");
        twin->_object = made.get();
        made->_components.push_back(twin);
        if (component->lifeIfAny()) component->lifeIfAny()->twin = twin;
    }
    made->_children.reserve(_children.size());
    for (Object* child : _children) made->adopt(std::unique_ptr<Object>(child->duplicate()));
    return made.release();
}

void Object::fill(const Object& source) {
    for (size_t i = 0; i < _components.size(); ++i)
        _components[i]->classInfo()->copyFields(_components[i], source._components[i]);
    for (size_t i = 0; i < _children.size(); ++i) _children[i]->fill(*source._children[i]);
}

void Object::forgetTwins() const {
    if (lifeIfAny()) lifeIfAny()->twin = nullptr;
    for (Component* component : _components)
        if (component->lifeIfAny()) component->lifeIfAny()->twin = nullptr;
    for (Object* child : _children) child->forgetTwins();
}

// Components

Component* Object::add(const ClassInfo& kind) {
    if (!kind.is(Component::info)) return nullptr;
    auto* made = static_cast<Component*>(kind.make());
    if (made) attach(made);
    return made;
}

void Object::attach(Component* component) {
    component->_object = this;
    _components.push_back(component);
    _roles |= component->_roles;
    layoutChanged();
    if (!_active) return;
    component->create();
    component->run();
}

void Object::collectRoles() {
    _roles = 0;
    for (Component* component : _components) _roles |= component->_roles;
}

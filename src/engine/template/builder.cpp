/*
 * Builds a tree of objects from a template's JSON in two passes. node() and apply() make objects
 * and components, recursing through children, bases and overrides, while names go into _scope and
 * field values into _settings. Then setFields() sets the fields, with References looking names up
 * in that scope, and calls onAuthored(). A base file gets a builder of its own that runs both
 * passes before this file's changes reach its objects; its scope then moves into `nested`.
 * Problems are logged through complain().
 */
#include "engine/template/builder.hpp"

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/value/json.hpp"
#include "engine/template/template_files.hpp"

namespace {
constexpr int deepest = 16;  // files that build on each other in a circle end here

// What others build on is read once: the same buttons stand in nearly every dialog.
PerWorld<std::unordered_map<Text, Value>> bases;

// Corners as fractions of the parent, x to the right and y upwards: "top" is y = 1. An axis on
// which min and max are equal is held at a point; one on which they differ stretches with the
// parent.
struct Anchor {
    const char* name;
    Vec2 min, max;
};
constexpr Anchor anchors[] = {
    {"center", {.5f, .5f}, {.5f, .5f}},     {"left", {0, .5f}, {0, .5f}},
    {"right", {1, .5f}, {1, .5f}},          {"top", {.5f, 1}, {.5f, 1}},
    {"bottom", {.5f, 0}, {.5f, 0}},         {"top-left", {0, 1}, {0, 1}},
    {"top-right", {1, 1}, {1, 1}},          {"bottom-left", {0, 0}, {0, 0}},
    {"bottom-right", {1, 0}, {1, 0}},       {"stretch", {0, 0}, {1, 1}},
    {"stretch-top", {0, 1}, {1, 1}},        {"stretch-bottom", {0, 0}, {1, 0}},
    {"stretch-left", {0, 0}, {0, 1}},       {"stretch-right", {1, 0}, {1, 1}},
    {"stretch-middle", {0, .5f}, {1, .5f}}, {"stretch-center", {.5f, 0}, {.5f, 1}},
};

// A capital is enough even when no such class exists, so that a misspelt component reaches
// addComponent() and is logged there. A key in small letters counts only when a class is
// registered under it.
bool isComponent(std::string_view key) {
    return !key.empty() && ((key[0] >= 'A' && key[0] <= 'Z') || ClassInfo::find(key));
}

// "at": [3, 4], or one number for both.
Vec2 readVec2(const Value& value) {
    auto number = [](const Value& part) { return static_cast<float>(registry::readNumber(part)); };
    if (const List* list = value.ifList(); list && list->size() == 2) return {number((*list)[0]), number((*list)[1])};
    float both = number(value);
    return {both, both};
}
}  // namespace

// Finds what a field's value names: an object of this file or of those it builds on, or what stands above.
class TemplateBuilder::References : public Resolver {
public:
    References(const TemplateBuilder& builder, Object& from) : _builder(builder), _from(from) {}

    // Without a name the search climbs from the object that holds the field, itself included, up
    // to the root. With a name just the one object that the scope yields is tried. Failure throws
    // instead of returning null, and attempt() adds the object and field to the log line.
    Tracked* find(const Value& reference, const std::function<bool(Tracked*)>& fits, const char* wanted) override {
        if (reference.none()) {
            for (Object* at = &_from; at; at = at->parent())
                if (Tracked* found = fitting(*at, fits)) return found;
            throw GameError(std::string("nothing here or above has ") + wanted);
        }
        const Text* name = reference.ifText();
        if (!name) registry::wrongKind("an object's name", reference);
        Object* object = _builder._scope->find(*name, &_from);
        if (!object) throw GameError("no object \"" + name->string() + "\" in this file");
        if (Tracked* found = fitting(*object, fits)) return found;
        throw GameError("\"" + name->string() + "\" has no " + wanted);
    }

private:
    static Tracked* fitting(Object& object, const std::function<bool(Tracked*)>& fits) {
        // Components are asked before their object, so where both would fit, the component is
        // taken.
        for (Component* component : object.liveComponents())
            if (fits(component)) return component;
        return fits(&object) ? &object : nullptr;
    }

    const TemplateBuilder& _builder;
    Object& _from;
};

// Names of this file win over those in the files it builds on. Among the latter, the search widens
// from `from` outwards, one parent at a time, and the first level with a match decides. Null when
// nothing matches.
Object* TemplateBuilder::Scope::find(std::string_view name, const Object* from) const {
    if (auto found = objects.find(Text(name)); found != objects.end()) return found->second;
    size_t slash = name.find('/');
    auto inside = [&](const Object& object, const Scope& scope) -> Object* {
        // For "ok/label" a nested tree whose root is called "ok" is asked for "label" first.
        // Otherwise its scope is asked for the whole path, which may lie in a file nested deeper.
        if (slash != name.npos && object.name() == name.substr(0, slash))
            if (Object* found = scope.find(name.substr(slash + 1))) return found;
        return scope.find(name);
    };
    // Two tiles of one kind both have a "level": each means its own.
    for (const Object* around = from; around; around = around->parent())
        for (auto& [object, scope] : nested)
            if (object->isBelow(around))
                if (Object* found = inside(*object, *scope)) return found;
    // Nothing matched around `from`, or there was none: the first file in the order of adding that
    // has the name is taken.
    for (auto& [object, scope] : nested)
        if (Object* found = inside(*object, *scope)) return found;
    // Last, the first part may be any object that can be found here, with the rest left to its
    // child().
    if (slash == name.npos) return nullptr;
    Object* first = find(name.substr(0, slash), from);
    return first ? first->child(name.substr(slash + 1)) : nullptr;
}

void TemplateBuilder::complain(const Object* object, std::string_view field, std::string_view problem) const {
    std::string where = "template " + _file.string();
    if (object) where += ", object " + object->name().string();
    if (!field.empty()) where += ", " + std::string(field);
    Log::error(where + ": " + std::string(problem));
}

template <class Call>
void TemplateBuilder::attempt(const Object& object, std::string_view field, const Call& call) const {
    // GameError alone is caught, which limits the damage to this one step; other exceptions pass
    // through and end the build.
    try {
        call();
    } catch (const GameError& error) {
        complain(&object, field, error.what());
    }
}

std::unique_ptr<Object> TemplateBuilder::build(std::string_view file, const Value& content) {
    return TemplateBuilder(file, 0).buildFile(content);
}

void TemplateBuilder::forgetBases() {
    bases->clear();
}

std::unique_ptr<Object> TemplateBuilder::buildFile(const Value& content) {
    const Map* json = content.ifMap();
    if (!json) {
        complain(nullptr, {}, "is not an object");
        return nullptr;
    }
    std::unique_ptr<Object> root = node(*json);
    // Runs once for each file, after node() has returned from the outermost object, so a field may
    // name an object that is written further down.
    setFields();
    return root;
}

const Value* TemplateBuilder::readBase(const Text& path) const {
    if (auto known = bases->find(path); known != bases->end()) return &known->second;
    auto text = TemplateFiles::read(path);
    if (!text) {
        complain(nullptr, path, "there is no such template");
        return nullptr;
    }
    Json::Error error;
    Value content = Json::read(*text, &error);
    if (!error.message.empty()) complain(nullptr, path, error.message);
    // A text with errors is kept with whatever was read from it, so it is logged once until
    // forgetBases(); a missing file is not kept and is looked for again. The pointer outlives
    // later insertions, since an unordered_map does not move its elements: building this content
    // may add more bases while it is still in use.
    return &bases->emplace(path, std::move(content)).first->second;
}

std::unique_ptr<Object> TemplateBuilder::node(const Map& json) {
    Text name = ConvertType<Text>::read(json["name"].ifText() ? json["name"] : Value(), nullptr);
    std::unique_ptr<Object> object;
    if (const Text* base = json["extends"].ifText()) {
        TemplateBuilder below(*base, _depth + 1);
        // The first file has depth 0 and each base one more, so a file that extends itself is
        // stopped at depth 16. The object there starts out empty and everything above it is still
        // built.
        if (_depth >= deepest)
            complain(nullptr, base->view(), "files build on each other too deeply");
        else if (const Value* content = readBase(*base)) {
            object = below.buildFile(*content);
            // Moving the unique_ptr leaves the Scope itself in place. It is filed under the root
            // object, by which override() finds it again.
            if (object) _scope->nested.emplace_back(object.get(), std::move(below._scope));
        }
    }
    // Without a usable base an empty object takes its place, so the entries and children written
    // here still load.
    if (!object) object = std::make_unique<Object>(name);
    // A nested template without a name here keeps the one from its own file. The base's scope is
    // not told of a new name and still answers to the old.
    if (!name.empty()) object->setName(name);
    apply(*object, json);
    return object;
}

// Serves new objects and those an override changes alike. The latter thereby enter this file's
// scope too and can be named without a path.
void TemplateBuilder::apply(Object& object, const Map& json) {
    // The first object with a name keeps it, and parents come before their children. An `id`
    // replaces whatever stood under that word, and no later name takes it back.
    _scope->objects.try_emplace(object.name(), &object);
    if (const Text* id = json["id"].ifText()) _scope->objects[*id] = &object;
    attempt(object, "place", [&] { setPlace(object, json); });
    for (auto& [key, value] : json) {
        if (isComponent(key))
            addComponent(object, key, json);
        else if (key == "children")
            addChildren(object, value);
        else if (key == "override" && value.ifMap())
            override(object, *value.ifMap());
    }
}

// The order is fixed whatever the file's: a named anchor also sets pivot and size, which "pivot"
// and "size" may then replace, and "inset" comes last. A bad value throws out of the whole method,
// so what would have followed it stays unset.
void TemplateBuilder::setPlace(Object& object, const Map& json) {
    if (const Text* named = json["anchor"].ifText()) {
        const Anchor* found = nullptr;
        for (const Anchor& anchor : anchors)
            if (*named == anchor.name) found = &anchor;
        if (!found) throw GameError("no anchor \"" + named->string() + "\"");
        object.setAnchors(found->min, found->max);
        // The pivot goes to the middle of the anchors: "top" gives (0.5, 1), "stretch-left" gives
        // (0, 0.5).
        object.setPivot((found->min + found->max) * 0.5f);
        // Goes through the axes by member pointer and clears the size on stretched ones only:
        // "stretch-top" loses its width and keeps its height.
        for (float Vec2::* axis : {&Vec2::x, &Vec2::y}) {
            if (found->min.*axis == found->max.*axis) continue;
            Vec2 size = object.sizeDelta();
            size.*axis = 0;  // stretched: as large as the parent until "size" or "inset" say otherwise
            object.setSizeDelta(size);
        }
    } else if (const List* four = json["anchor"].ifList(); four && four->size() == 4)
        object.setAnchors(readVec2(List{(*four)[0], (*four)[1]}), readVec2(List{(*four)[2], (*four)[3]}));
    else if (json.has("anchor"))
        object.setAnchor(readVec2(json["anchor"]));
    for (auto& [key, value] : json) {
        if (key == "pivot") object.setPivot(readVec2(value));
        if (key == "size") object.setSizeDelta(readVec2(value));
        if (key == "at") object.setAnchoredPosition(readVec2(value));
        if (key == "scale") object.setScale(readVec2(value));
        if (key == "tilt") object.setTilt(readVec2(value));
        if (key == "rotation") object.setRotation(static_cast<float>(registry::readNumber(value)));
        if (key == "active") object.setActive(registry::readFlag(value));
        if (key == "layer") object.setLayer(static_cast<int>(registry::readInteger(value, 0, 31)));
    }
    // Distances from the anchors: one for all sides, or left, bottom, right, top.
    if (const List* four = json["inset"].ifList(); four && four->size() == 4) {
        object.setOffsetMin(readVec2(List{(*four)[0], (*four)[1]}));
        // Insets count inwards but offsets count right and up, hence the sign: [10, 20, 30, 40]
        // gives the minimum (10, 20) and the maximum (-30, -40).
        object.setOffsetMax(-readVec2(List{(*four)[2], (*four)[3]}));
    } else if (json.has("inset")) {
        Vec2 all = readVec2(json["inset"]);
        object.setOffsetMin(all);
        object.setOffsetMax(-all);
    }
}

void TemplateBuilder::addComponent(Object& object, const Text& name, const Map& json) {
    const Value& fields = json[name];
    const ClassInfo* kind = ClassInfo::find(name);
    if (!kind || !kind->is(Component::info)) return complain(&object, name, "there is no such component");
    Component* component = nullptr;
    // A component of this class or one derived from it is used again, so an override changes its
    // fields instead of adding a second one beside it.
    for (Component* there : object.liveComponents())
        if (there->classInfo()->is(*kind)) component = there;  // from the file this one builds on
    if (!component) component = object.add(*kind);
    if (!component) return complain(&object, name, "cannot be made");
    // Noted before the fields are looked at, so that onAuthored() comes even when the fields are
    // absent or wrong.
    _authored.push_back({component, json});
    const Map* map = fields.ifMap();
    if (!map) return fields.none() ? void() : complain(&object, name, "wants its fields");
    for (auto& [key, value] : *map) {
        const Field* field = kind->field(key);
        if (field)
            _settings.push_back({component, field, value});
        else
            complain(&object, name.string() + "." + key.string(), "there is no such field");
    }
}

void TemplateBuilder::addChildren(Object& object, const Value& children) {
    const List* list = children.ifList();
    if (!list) return complain(&object, "children", "wants a list");
    for (const Value& child : *list) {
        const Map* json = child.ifMap();
        if (!json) {
            complain(&object, "children", "each wants to be an object");
            continue;
        }
        // The child's whole subtree is made and placed before it gets its parent.
        object.adopt(node(*json));
    }
}

void TemplateBuilder::override(Object& object, const Map& changes) {
    for (auto& [name, change] : changes) {
        Object* inner = nullptr;
        // Only the file whose root is this very object is searched, though Scope::find() goes on
        // into the files which that one builds on. Failing that, a child of the object itself will
        // do.
        for (auto& [root, scope] : _scope->nested)
            if (root == &object) inner = scope->find(name);
        if (!inner) inner = object.child(name);
        if (!inner || !change.ifMap()) {
            complain(&object, name.view(), "there is no such object to change");
            continue;
        }
        // Has to come before apply(), which files the object under the name it has by then and
        // does not read "name" itself.
        if (const Text* renamed = (*change.ifMap())["name"].ifText()) inner->setName(*renamed);
        apply(*inner, *change.ifMap());
    }
}

void TemplateBuilder::setFields() {
    // Goes in the order of reading, so where a field is set twice the later value is read last.
    // Fields from a base were set by its own builder and are replaced here.
    for (Setting& setting : _settings) {
        Object& object = setting.component->object();
        References references(*this, object);
        attempt(object, std::string(setting.component->classInfo()->name()) + "." + setting.field->name,
                [&] { setting.field->read(setting.component, setting.value, &references); });
    }
    // A loop of its own, so that each component finds the fields of all others set. One that came
    // from a base and is changed here is called twice: by the base's builder with the base's node,
    // and now with the one that changes it.
    for (Authored& one : _authored)
        attempt(one.component->object(), one.component->classInfo()->name(),
                [&] { one.component->onAuthored(one.node); });
}

#include "common/templates/templates.hpp"

#include <unordered_set>

#include "base/life/guard.hpp"
#include "base/life/world.hpp"
#include "base/text/characters.hpp"
#include "base/value/convert.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "common/settings/logging.hpp"
#include "data/types/type_select.hpp"
#include "engine/template/template.hpp"

namespace {
// Changed copies of templates, hidden below an object that stays through all switches of screens.
struct Overrides {
    Ref<Object> holder;
    std::unordered_map<Text, Ref<Object>> copies;  // by path, in lower case
};
PerWorld<Overrides> overrides;

std::string nameOf(const Template& original) {
    std::string_view path = original.path();
    const Text& name = original.prototype().name();
    return name.empty() ? std::string(path.substr(path.rfind('/') + 1)) : name.string();
}

// None when there is no such template, which the log then tells.
Object* make(const TemplateSource& source, Object* parent) {
    if (source.original) return &source.original->copy(parent);
    if (source.bundle.empty())
        if (auto found = overrides->copies.find(Characters::lower(source.path)); found != overrides->copies.end())
            if (Object* changed = found->second.get()) return &changed->copy(parent, changed->name());
    auto original = source.bundle.empty() ? Template::find(source.path)
                                          : AssetBundleLoader::LoadFromBundle<Template>(source.bundle, source.path);
    return original ? &original->prototype().copy(parent, nameOf(*original)) : nullptr;
}

void whenReady(const TemplateSource& source, Action call) {
    source.bundle.empty() ? call() : AssetBundleLoader::whenLoaded(source.bundle, std::move(call));
}

// The source of a row, or of nothing when there is none.
TemplateSource sourceOf(std::string_view key) {
    TypeRowPtr row = Helpers::GetPrefabRow(key);
    if (row) return row->getRaw("path");
    Log::error("there is no row \"" + std::string(key) + "\" in prefabs");
    return {};
}

// Once for each table of templates that the server has sent: of equal keys only the first can be reached.
struct CheckedKeys {
    const TypeTable* table = nullptr;
    uint32_t changes = 0;
    friend bool operator==(const CheckedKeys&, const CheckedKeys&) = default;
};
PerWorld<CheckedKeys> checkedKeys;

void reportDuplicates(const TypeTable& table) {
    CheckedKeys now{&table, table.changes()};
    if (std::exchange(*checkedKeys, now) == now) return;
    std::unordered_set<Text> keys;
    for (auto& [id, row] : table.data())
        if (Text key = Convert::text(row->columns()["key"]); !keys.insert(key).second)
            Log::error("Duplicate key in prefabs table " + key.string());
}

TypeRow* rowOf(std::string_view key, std::string_view name) {
    TypeTable* table = TypeSelect::Singleton().find(name);
    if (!table) return nullptr;
    if (name == "prefabs") reportDuplicates(*table);
    return table->firstWhere("key", key);
}
}  // namespace

namespace Helpers {
Object* CreateSceneObject(const TemplateSource& source, Object* parent, std::optional<Vec2> position) {
    if (source.empty()) return nullptr;
    auto made = std::make_shared<Object*>(nullptr);
    whenReady(source, [made, source, position, parent = Ref<Object>(parent)] {
        if (parent.assigned() && !parent) return;
        *made = make(source, parent.get());
        if (*made && position) (*made)->setWorldPosition(*position);
    });
    return *made;
}

void CreateSceneObject(const TemplateSource& source, std::function<void(Object&)> onCreate, Object* parent,
                       std::optional<Vec2> position) {
    if (source.empty()) return;
    whenReady(source, [source, onCreate = std::move(onCreate), position, parent = Ref<Object>(parent)] {
        if (parent.assigned() && !parent) return;
        Object* made = make(source, parent.get());
        if (!made) return;
        if (parent) {
            made->setLocalPosition({});
            made->setScale(1);
        }
        if (position) made->setLocalPosition(*position);
        if (onCreate) onCreate(*made);
    });
}

Object* CreatePrefab(std::string_view key, Object* parent) {
    return CreateSceneObject(sourceOf(key), parent);
}
void CreatePrefab(std::string_view key, std::function<void(Object&)> onCreate, Object* parent,
                  std::optional<Vec2> position) {
    CreateSceneObject(sourceOf(key), std::move(onCreate), parent, position);
}

TypeRowPtr GetPrefabRow(std::string_view key) {
    TypeRow* row = rowOf(key, "prefabs");
    return row ? row->shared() : nullptr;
}
Text GetPrefabKey(int32_t id) {
    TypeRowPtr row = TypeSelect::Select("prefabs", id);
    return row ? row->getString("key") : Text();
}
int32_t GetPrefabId(std::string_view key) {
    TypeRow* row = rowOf(key, "prefabs");
    return row ? row->id() : 0;
}

std::optional<Map> GetPrefabData(std::string_view key) {
    return PrefabData(key, "prefabs");
}
std::optional<Map> GetPrefabData(int32_t id) {
    TypeRowPtr row = TypeSelect::Select("prefabs", id);
    return row ? row->getJsonDictionary("data") : std::nullopt;
}
std::optional<Map> PrefabData(std::string_view key, std::string_view table) {
    TypeRow* row = rowOf(key, table);
    return row ? row->getJsonDictionary("data") : std::nullopt;
}
Value PrefabGet(std::string_view prefabKey, std::string_view key) {
    std::optional<Map> data = GetPrefabData(prefabKey);
    return data ? (*data)[key] : Value();
}
}  // namespace Helpers

namespace {
// Component → field → value. What the template lacks is passed over.
void change(Object& object, const Map& components) {
    for (Component* component : object.components()) {
        const ClassInfo* kind = component->classInfo();
        const Map* fields = kind ? components[kind->name()].ifMap() : nullptr;
        if (!fields) continue;
        for (auto& [name, value] : *fields)
            if (const Field* field = kind->field(name))
                guard("template override", [&, &wanted = value] { field->read(component, wanted); });
    }
}

void addOverride(const Text& path, const Map& children) {
    auto original = Template::find(path);
    if (!original) return;
    Object& copy = original->prototype().copy(overrides->holder.get(), nameOf(*original));
    for (auto& [childPath, components] : children) {
        Object* child = childPath.empty() ? &copy : copy.child(childPath);
        if (child && components.ifMap()) change(*child, *components.ifMap());
    }
    overrides->copies[Characters::lower(path)] = &copy;
}
}  // namespace

void Helpers::SetPrefabOverrides(const std::optional<Map>& map) {
    if (overrides->holder) overrides->holder->destroy();
    *overrides = {};
    if (!map || Convert::number((*map)["_version"]).value_or(2) > 1) return;

    Object& holder = Object::make("Template overrides");
    holder.setActive(false);
    holder.survive();
    overrides->holder = &holder;
    for (auto& [path, children] : *map)
        if (children.ifMap()) addOverride(path, *children.ifMap());
}

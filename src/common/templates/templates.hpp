#pragma once

#include <concepts>
#include <functional>
#include <optional>

#include "base/geometry/vec2.hpp"
#include "common/templates/template_source.hpp"
#include "data/types/type_row.hpp"
#include "engine/scene/object.hpp"

// Makes live objects from templates: by a key of the server's table "prefabs", or from a source. A template that came
// with the game is there at once; one in a content pack comes when its pack is loaded. What cannot be made is logged,
// and its callback never runs.
namespace Helpers {
// At once, or none. Keeps the place that the template gives it below its parent; `position` is one in the world. From a
// pack that is still to be loaded the object comes later, also below the parent.
Object* CreateSceneObject(const TemplateSource& source, Object* parent = nullptr, std::optional<Vec2> position = {});
// Calls when it is there. With a parent it stands at the parent's origin, or at `position` from there, in full size.
// When the parent has gone meanwhile, nothing is made.
void CreateSceneObject(const TemplateSource& source, std::function<void(Object&)> onCreate, Object* parent = nullptr,
                       std::optional<Vec2> position = {});

// The same two ways with a key of "prefabs".
Object* CreatePrefab(std::string_view key, Object* parent = nullptr);
void CreatePrefab(std::string_view key, std::function<void(Object&)> onCreate, Object* parent = nullptr,
                  std::optional<Vec2> position = {});
// With the object's component of a kind, which may be none.
template <class T>
T* CreatePrefab(std::string_view key, Object* parent = nullptr) {
    Object* made = CreatePrefab(key, parent);
    return made ? made->get<T>() : nullptr;
}
template <class T>
void CreatePrefab(std::string_view key, std::function<void(T*)> onCreate, Object* parent = nullptr,
                  std::optional<Vec2> position = {}) {
    auto call = [onCreate = std::move(onCreate)](Object& made) { onCreate(made.get<T>()); };
    CreatePrefab(key, std::function<void(Object&)>(std::move(call)), parent, position);
}

// By kind: an object, or a component on it.
template <class T>
    requires std::derived_from<T, Component> || std::same_as<T, Object>
T* Create(const TemplateSource& source) {
    Object* made = CreateSceneObject(source);
    if constexpr (std::same_as<T, Object>)
        return made;
    else
        return made ? made->get<T>() : nullptr;
}

// Rows of "prefabs". Of equal keys the first row counts.
TypeRowPtr GetPrefabRow(std::string_view key);
Text GetPrefabKey(int32_t id);
int32_t GetPrefabId(std::string_view key);  // 0 when there is none
// What the row keeps for its template: the packs it needs, and whatever its dialog reads.
std::optional<Map> GetPrefabData(std::string_view key);
std::optional<Map> GetPrefabData(int32_t id);
std::optional<Map> PrefabData(std::string_view key, std::string_view table);
Value PrefabGet(std::string_view prefabKey, std::string_view key);

// Replaces templates that came with the game by changed copies, until the next call:
// path → child's path → component → field → value. "_version" must be at most 1. None takes all changes back.
void SetPrefabOverrides(const std::optional<Map>& overrides);
}  // namespace Helpers

#include "framework/canvas/screen_position.hpp"

#include "base/life/world.hpp"
#include "base/value/json.hpp"
#include "common/settings/settings.hpp"
#include "engine/scene/scene.hpp"

namespace {
PerWorld<std::optional<std::vector<Text>>> usualReceivers;

Object* firstThere(const std::vector<Text>& names) {
    for (const Text& name : names)
        if (Object* found = Scene::current().find(name)) return found;
    return nullptr;
}
}  // namespace

std::vector<Text> ScreenPosition::namesIn(const Text& text) {
    if (!text.view().starts_with("[")) return {text};
    std::vector<Text> names;
    if (Value read = Json::read(text); const List* list = read.ifList())
        for (const Value& name : *list)
            if (name.ifText()) names.push_back(*name.ifText());
    return names;
}

ScreenPosition::ScreenPosition(const Text& names) : _transform(firstThere(namesIn(names))) {}

ScreenPosition ScreenPosition::Create(const Value& value) {
    if (const Text* names = value.ifText()) return *names;
    if (auto* position = value.as<ScreenPosition>()) return *position;
    if (auto* point = value.as<Vec2>()) return *point;
    if (auto* reference = value.as<Ref<Tracked>>()) {
        if (auto* component = dynamic_cast<Component*>(reference->get())) return &component->object();
        return dynamic_cast<Object*>(reference->get());
    }
    return {};
}

Vec2 ScreenPosition::position() const {
    if (_raw) return *_raw;
    const Object* at = _transform.get();
    if (!at && !_transform.assigned()) {
        if (!*usualReceivers) *usualReceivers = Helpers::settingListString("atob_recevier_default");
        at = firstThere(**usualReceivers);
    }
    return at ? at->toWorld(at->rect().centre()) : Vec2{};
}

#include "common/scene_helpers/paths.hpp"

#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "engine/scene/scene.hpp"

namespace {
Object* find(std::string_view name) {
    return name.empty() ? nullptr : Scene::current().find(name);  // what stands above all has no name
}
Object* step(const Object& from, std::string_view to) {
    std::optional<int64_t> place = Convert::parseInteger(to);
    return place ? from.childAt(static_cast<size_t>(*place)) : from.child(to);
}
}  // namespace

Object* Helpers::findByPath(std::string_view path) {
    if (path.starts_with("?/")) path.remove_prefix(2);
    if (!path.starts_with('@')) return find(path);
    std::vector<std::string_view> steps = Strings::split(path.substr(1), "/");
    Object* found = find(steps[0]);
    for (size_t i = 1; found && i < steps.size(); ++i) found = step(*found, steps[i]);
    return found;
}

Object* Helpers::FindByName(std::string_view name) {
    if (Value names = name.starts_with('[') ? Json::read(name) : Value(); const List* list = names.ifList()) {
        for (const Value& one : *list)
            if (Object* found = find(Convert::text(one))) return found;
        return nullptr;
    }
    return find(name);
}

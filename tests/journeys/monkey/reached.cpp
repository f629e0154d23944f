#include "tests/journeys/monkey/reached.hpp"

#include "common/templates/template_source.hpp"
#include "data/types/type_select.hpp"
#include "engine/scene/scene.hpp"
#include "engine/template/template.hpp"
#include "framework/dialogs/mono_modal.hpp"

namespace {
constexpr std::string_view copied = "(Clone)";
}

void Reached::look() {
    for (const Ref<MonoModal>& dialog : MonoModal::OpenModals())
        if (dialog->type()) _names.insert(dialog->type()->getString("key").string());
    look(Scene::current().root());
}

void Reached::look(const Object& object) {
    if (!object.active()) return;
    std::string_view name = object.name();
    if (name.ends_with(copied)) name.remove_suffix(copied.size());
    _names.emplace(name);
    for (const Object* child : object.liveChildren()) look(*child);
}

std::vector<std::string> Reached::missing() const {
    std::vector<std::string> keys;
    for (TypeRow& row : TypeSelect::Select("prefabs")) {
        TemplateSource source = row.getRaw("path");
        auto made = source.bundle.empty() ? Template::find(source.path) : nullptr;
        std::string key = row.getString("key").string();
        if (!_names.contains(key) && !(made && _names.contains(made->prototype().name().string()))) keys.push_back(key);
    }
    return keys;
}

#include "framework/standard_dialogs/draft.hpp"

#include "common/game/session.hpp"
#include "data/user/user.hpp"
#include "engine/files/settings.hpp"
#include "engine/ui/input_field.hpp"

namespace {
// Another player on this device has his own.
std::string keyOf(const Text& name) {
    return "draft/" + (Game::Me() ? Game::Me()->id().string() : "") + "/" + name.string();
}
}  // namespace

bool keepDraft(InputField& field, const Text& name) {
    std::string key = keyOf(name);
    if (std::string begun = Settings::current().text(key); !begun.empty()) field.setText(begun);
    field.onChange.add([key](const std::string& text) {
        text.empty() ? Settings::current().remove(key) : Settings::current().set(key, text);
    });
    return !field.text().empty();
}

void forgetDraft(const Text& name) {
    Settings::current().remove(keyOf(name));
}

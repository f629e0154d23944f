#include "framework/standard_dialogs/draft.hpp"

#include "common/game/session.hpp"
#include "data/user/user.hpp"
#include "engine/files/settings.hpp"
#include "engine/ui/input_field.hpp"

namespace {
// Another player on this device has his own.
std::string keyOf(const Text& name, const User* player = Game::Me()) {
    return "draft/" + (player ? player->id().string() : "") + "/" + name.string();
}
}  // namespace

bool keepDraft(InputField& field, const Text& name) {
    if (std::string begun = draftOf(name); !begun.empty()) field.setText(begun);
    field.onChange.add([name](const std::string& text) { setDraft(name, text); });
    return !field.text().empty();
}

void forgetDraft(const Text& name) {
    setDraft(name, {});
    Settings::current().remove(keyOf(name, nullptr));  // begun while the game loaded, before it knew who plays
}

void forgetAllDrafts() {
    Settings::current().removeAll(keyOf({}));
}

std::string draftOf(const Text& name) {
    return Settings::current().text(keyOf(name));
}

void setDraft(const Text& name, const std::string& words) {
    std::string key = keyOf(name);
    words.empty() ? Settings::current().remove(key) : Settings::current().set(key, words);
}

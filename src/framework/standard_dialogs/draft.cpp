#include "framework/standard_dialogs/draft.hpp"

#include <map>

#include "base/life/world.hpp"
#include "common/game/session.hpp"
#include "data/user/user.hpp"
#include "engine/ui/input_field.hpp"

namespace {
PerWorld<std::map<std::string, std::string>> drafts;

// Another player on this device has his own.
std::string keyOf(const Text& name) {
    return (Game::Me() ? Game::Me()->id().string() : "") + "/" + name.string();
}
}  // namespace

bool keepDraft(InputField& field, const Text& name) {
    std::string key = keyOf(name);
    if (auto draft = drafts->find(key); draft != drafts->end()) field.setText(draft->second);
    field.onChange.add([key](const std::string& text) { (*drafts)[key] = text; });
    return !field.text().empty();
}

void forgetDraft(const Text& name) {
    drafts->erase(keyOf(name));
}

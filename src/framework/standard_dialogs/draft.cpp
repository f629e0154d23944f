#include "framework/standard_dialogs/draft.hpp"

#include "base/value/contents.hpp"
#include "base/value/json.hpp"
#include "common/game/session.hpp"
#include "data/user/user.hpp"
#include "engine/files/settings.hpp"
#include "engine/ui/input_field.hpp"

namespace {
// Another player on this device has his own.
std::string entryOfPlayer() {
    return "drafts/" + (Game::Me() ? Game::Me()->id().string() : "");
}

Map drafts() {
    return mapIn(Json::read(Settings::current().text(entryOfPlayer(), "{}")));
}
}  // namespace

bool keepDraft(InputField& field, const Text& name) {
    if (std::string begun = draftOf(name); !begun.empty()) field.setText(begun);
    field.onChange.add([name](const std::string& text) { setDraft(name, text); });
    return !field.text().empty();
}

void forgetDraft(const Text& name) {
    setDraft(name, {});
}

void forgetAllDrafts() {
    Settings::current().remove(entryOfPlayer());
}

std::string draftOf(const Text& name) {
    return std::string(drafts()[name.view()].text());
}

void setDraft(const Text& name, const std::string& words) {
    Map all = drafts();
    if (words.empty() && !all.has(name.view())) return;
    words.empty() ? void(all.remove(name.view())) : all.set(name, words);
    all.empty() ? forgetAllDrafts() : Settings::current().set(entryOfPlayer(), Json::write(all));
}

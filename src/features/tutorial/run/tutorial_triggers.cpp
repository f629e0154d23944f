#include "features/tutorial/run/tutorial_triggers.hpp"

#include "base/value/contents.hpp"
#include "common/game/session.hpp"
#include "common/settings/logging.hpp"
#include "common/templates/template_source.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "framework/dialogs/mono_modal.hpp"

namespace {
// The one that the player's test group sees, or -1.
int32_t variantForMe(const Text& tutorialName) {
    TabulonRowPtr personal = Game::Me() ? Game::Me()->personal() : nullptr;
    int32_t group = personal ? personal->getInt("bucket_id") : 0;
    TypeRowPtr row = group > 0 ? TypeSelect::Select("bucket_test_buckets", group) : nullptr;
    if (!row || !row->hasColumn("tutorial_variants")) return -1;
    std::optional<Map> variants = row->getJsonDictionary("tutorial_variants");
    const Value* mine = variants ? variants->find(tutorialName) : nullptr;
    if (!mine) return -1;
    std::optional<int32_t> variant = Convert::integer32(*mine);
    if (!variant) Helpers::Log("No variant of " + tutorialName.string() + " for the group " + std::to_string(group));
    return variant.value_or(-1);
}

using Zolvane::Tutorial::Tutorial;
using Done = Tutorial::Done;

bool playRow(const TypeRowPtr& row, Tutorial::FindBy findBy, Done onComplete) {
    auto tutorial = Helpers::TutorialCreate(row->getString("asset_name"));
    if (tutorial) tutorial->play(std::move(onComplete), Tutorial::Start::Logged, findBy);
    return tutorial != nullptr;
}
}  // namespace

Zolvane::Tutorial::TutorialPtr Helpers::TutorialCreate(const Text& tutorialName, int32_t variant, bool autoCreatePath) {
    if (variant == -1) variant = variantForMe(tutorialName);
    TemplateSource source(tutorialName);
    if (autoCreatePath && source.bundle.empty()) source.path = "tutorials/" + source.path.string();
    if (variant != -1) source.path = source.path.string() + "_v" + std::to_string(variant);
    return Tutorial::load(source);
}

TypeRowPtr Helpers::TutorialRow(const Text& keyName, const Text& assetName) {
    TypeTablePtr table = TypeSelect::Select("tutorials");
    if (!table || (keyName.empty() && assetName.empty())) return nullptr;
    if (keyName.empty()) {
        TypeRow* row = table->firstWhere("asset_name", assetName);
        return row ? row->shared() : nullptr;
    }
    TypeTablePtr variants = table->where("key_name", "=", keyName);
    for (const TypeRowPtr& row : variants->where("active", "=", 1)->sort("id"))
        if (row->getZML("req_ml")->canAfford()) return row;
    return variants->first();
}

bool Helpers::TutorialAvailable(const TypeRowPtr& row) {
    TabulonRowSet* mine = row && Game::Me() ? Game::Me()->getRowSet("tutorials") : nullptr;
    if (!mine || row->getInt("active") != 1) return false;
    TabulonRowPtr played = mine->getOrCreate(row->getString("key_name"));
    int32_t most = row->getInt("max_starts");
    if (played->getInt("seen") != 0 || (most != -1 && played->getInt("starts") >= most)) return false;
    return row->getZML("req_ml")->canAfford();
}
bool Helpers::TutorialAvailable(const Text& keyName, const Text& assetName) {
    return TutorialAvailable(TutorialRow(keyName, assetName));
}
bool Helpers::TutorialAvailable(int32_t id) {
    return TutorialAvailable(TypeSelect::Select("tutorials", id));
}
bool Helpers::TutorialsAvailable(const List& assetNames) {
    return std::any_of(assetNames.begin(), assetNames.end(),
                       [](const Value& name) { return TutorialAvailable({}, Convert::text(name)); });
}

bool Helpers::TutorialWasSeen(const Text& keyName) {
    TabulonRowSet* mine = Game::Me() ? Game::Me()->getRowSet("tutorials") : nullptr;
    TabulonRowPtr played = mine ? mine->get(keyName) : nullptr;
    return played && played->getInt("seen") > 0;
}
List Helpers::TutorialsOf(const MonoModal& dialog) {
    return dialog.data() ? listIn((*dialog.data())["tutorials"]) : List();
}

void Helpers::TriggerTutorialWithKey(const Text& tutorialKey, std::function<void()> onNoTutorialAvailable,
                                     Done afterTutorialCallback) {
    TypeRowPtr row = TutorialRow(tutorialKey);
    if (TutorialAvailable(row) && playRow(row, Tutorial::FindBy::KeyName, std::move(afterTutorialCallback))) return;
    if (onNoTutorialAvailable) onNoTutorialAvailable();
}

void Helpers::TriggerTutorials(const List& assetNames, std::function<void()> onNoTutorialAvailable,
                               Done afterTutorialCallback) {
    for (const Value& name : assetNames) {
        TypeRowPtr row = TutorialRow({}, Convert::text(name));
        if (TutorialAvailable(row) && playRow(row, Tutorial::FindBy::AssetName, afterTutorialCallback)) return;
    }
    if (onNoTutorialAvailable) onNoTutorialAvailable();
}

#include "features/progression/story/story.hpp"

#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "common/settings/constants.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_select.hpp"
#include "engine/draw/sprite.hpp"
#include "features/decorating/tree/recipes.hpp"
#include "features/progression/story/progression_asset_manager.hpp"

using Constants::CraftingRecipes::ProgressionParentStoryId;

namespace {
bool isCrafted(int32_t recipe) {
    return Recipes::playerRow(recipe)->getInt("crafts") > 0;
}
}  // namespace

std::optional<Story> Story::find(int32_t recipeId) {
    TypeRowPtr row = TypeSelect::Select("crafting_recipes", recipeId);
    if (row && row->getInt("parent_node") != ProgressionParentStoryId)
        row = TypeSelect::Select("crafting_recipes", row->getInt("parent_node"));
    return row && row->getInt("parent_node") == ProgressionParentStoryId ? std::optional(Story(row)) : std::nullopt;
}

std::vector<Story> Story::all() {
    std::vector<Story> stories;
    for (const TypeRowPtr& row : Recipes::childrenOf(ProgressionParentStoryId)) stories.push_back(Story(row));
    return stories;
}

std::optional<Story> Story::next() const {
    TypeRowPtr row = Recipes::childAt(ProgressionParentStoryId, number() + 1);
    return row ? std::optional(Story(row)) : std::nullopt;
}

std::vector<TypeRowPtr> Story::chapters() const {
    return Recipes::childrenOf(id());
}

int32_t Story::inkAtEndOf(int32_t chapter) const {
    TypeRowPtr row = Recipes::childAt(id(), chapter);
    return row ? static_cast<int32_t>(row->getZML("req_ml")->target()) : 0;
}

int32_t Story::ink() const {
    return Recipes::playerRow(id())->getInt("progress");
}

float Story::share(int32_t chapter, int32_t ink) const {
    int32_t start = inkAtEndOf(chapter - 1), end = inkAtEndOf(chapter);
    if (ink >= end) return 1;
    return ink <= start ? 0 : static_cast<float>(static_cast<double>(ink - start) / (end - start));
}

int32_t Story::currentChapter() const {
    int32_t chapter = 0;
    for (const TypeRowPtr& row : Recipes::childrenOf(id())) {
        ++chapter;
        if (!isCrafted(row->id())) break;
    }
    return chapter;
}

bool Story::isRestored() const {
    return isCrafted(id());
}

Text Story::cover() const {
    return "books/" + Strings::replace(key(), "_", "-");
}

Text Story::comeback() const {
    return Sprite::exists(acronym().string() + "_Comeback") ? inPack("core", "Comeback") : Text();
}

Text Story::playlist() const {
    return Convert::text(List{pack("core"), "progressionPlaylist"});
}

std::string Story::pack(std::string_view part) const {
    return "prog_" + key().string() + "_" + std::string(part);
}

Text Story::inPack(std::string_view part, const std::string& name) const {
    return Convert::text(List{pack(part), acronym().string() + "_" + name});
}

void Story::load(Action done) const {
    for (const char* part : {"core", "book", "lobby"}) ProgressionAssetManager::AddBundle(pack(part), key());
    AssetBundleLoader::LoadAssetBundle(pack("core"), done, done);  // the others are its dependencies
}

#include "features/progression/story/progression_asset_manager.hpp"

#include "base/value/contents.hpp"
#include "base/value/json.hpp"
#include "common/game/session.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "engine/files/settings.hpp"

namespace {
std::string keptPacksKey() {
    return Game::Me()->id().string() + "_progression_bundles";
}

// Story → the names of its packs, the oldest story first. Read anew each time: the player may have changed.
Map keptPacks() {
    return mapIn(Json::read(Settings::current().text(keptPacksKey())));
}

void keepPacks(const Map& stories) {
    Settings::current().set(keptPacksKey(), Json::write(stories));
}
}  // namespace

void ProgressionAssetManager::AddBundle(const Text& bundleName, const Text& storyId) {
    Map stories = keptPacks();
    auto most = static_cast<size_t>(std::max(1, Helpers::settingInt("progression_max_story_bundles", 0)));
    while (!stories.has(storyId) && stories.size() >= most) {
        auto [oldest, packs] = stories.at(0);
        AssetBundleLoader::RemoveBundles(listIn(packs));
        stories.remove(oldest);
    }
    List packs = listIn(stories[storyId]);
    if (std::ranges::find(packs, Value(bundleName)) != packs.end()) return;
    packs.add(bundleName);
    stories.set(storyId, packs);
    keepPacks(stories);
}

void ProgressionAssetManager::RemoveBundle(const Text& bundleName, const Text& storyId) {
    Map stories = keptPacks();
    List all = listIn(stories[storyId]), others;
    for (const Value& name : all)
        if (name != Value(bundleName)) others.add(name);
    if (others.size() == all.size()) return;

    AssetBundleLoader::RemoveBundle(bundleName);
    if (others.empty())
        stories.remove(storyId);
    else
        stories.set(storyId, others);
    keepPacks(stories);
}

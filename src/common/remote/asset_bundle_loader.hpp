#pragma once

#include <optional>
#include <vector>

#include "base/life/event.hpp"
#include "base/life/world.hpp"
#include "data/types/type_row.hpp"
#include "engine/draw/sprite.hpp"

class SoundClip;
class Template;

// The keeper of the content packs that the table "asset_bundles" lists: it fetches each once for a version, holds it
// from then on, and finds things in it. A pack whose condition the player does not meet is fetched when he does.
//
// Every load calls back exactly once, also when nothing came of it: `BundleExists` tells. The next load tries again.
namespace AssetBundleLoader {
enum class LoadingType { All, Background, Bootstrap, Language, Lazy };

// With the packs that it depends on. For a name that the table lacks, `onBundleFailed` is called instead.
void LoadAssetBundle(const Text& bundleName, Action callback, Action onBundleFailed = {});
void LoadAssetBundle(const TypeRowPtr& row, Action callback);  // this one alone
// For whoever has no use for a pack that did not come: then the log tells, and nobody is called.
void whenLoaded(const Text& bundleName, Action call);

void LoadForBootstrap(Action callback);  // one after the other; then the background's follow
void LoadBackground();
void LoadForLanguage(const Text& langCode, Action callback);

bool BundleExists(const Text& bundleName);  // it is loaded
float progressOf(const Text& bundleName);   // 0 to 1, of one that is on its way
int32_t bundlesLoaded();
int32_t bundlesAvailable(LoadingType type);  // to the player, and not loaded yet
bool isAvailable(const TypeRow& row);

inline const PerWorld<Event<const Text&>> OnBundleDownloadStarted;
inline const PerWorld<Event<float>> OnBundleDownloadProgress;         // 0 to 1, by each download in each frame
inline const PerWorld<Event<const Text&>> OnBundleDownloadCompleted;  // also after a failure

// A thing of a loaded pack, or none. T is Sprite or Template.
template <class T>
std::shared_ptr<const T> LoadFromBundle(const Text& bundleName, const Text& assetName);
template <>
SpritePtr LoadFromBundle<Sprite>(const Text& bundleName, const Text& assetName);
template <>
std::shared_ptr<const Template> LoadFromBundle<Template>(const Text& bundleName, const Text& assetName);
std::shared_ptr<SoundClip> LoadObjectFromBundle(const Text& bundleName, const Text& assetName);
std::optional<std::string> ReadFromBundle(const Text& bundleName, const Text& assetName, std::string_view type);

// Takes packs off the device. Of one that is loaded the pictures leave the memory; it can still be read from, and goes
// at the next start's cleaning.
void CleanCache();  // those that are off, or not for this player
void RemoveBundle(const Text& bundleName);
void RemoveBundles(const std::vector<Text>& bundleNames);
void RemoveBundles(const List& bundleNames);
}  // namespace AssetBundleLoader

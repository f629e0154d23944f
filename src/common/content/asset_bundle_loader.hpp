#pragma once

#include "base/life/event.hpp"
#include "base/life/world.hpp"
#include "base/value/text.hpp"

// Content packs by their names.
namespace AssetBundleLoader {
bool BundleExists(const Text& bundleName);  // it is loaded
// Calls back when the download has ended, well or not; `onBundleFailed` instead when there is no such pack.
void LoadAssetBundle(const Text& bundleName, Action callback, Action onBundleFailed = {});
inline const PerWorld<Event<const Text&>> OnBundleDownloadCompleted;  // also after a failure
}  // namespace AssetBundleLoader

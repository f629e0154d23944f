#pragma once

#include "base/value/value.hpp"

// Remembers, for each player, which packs belong to which story. Only so many stories as the setting
// "progression_max_story_bundles" says keep theirs on the device: for a further one the oldest makes room.
namespace ProgressionAssetManager {
void AddBundle(const Text& bundleName, const Text& storyId);
void RemoveBundle(const Text& bundleName, const Text& storyId);
}  // namespace ProgressionAssetManager

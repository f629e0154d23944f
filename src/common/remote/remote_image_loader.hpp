#pragma once

#include <list>

#include "base/life/event.hpp"
#include "common/remote/device_copy.hpp"
#include "engine/draw/sprite.hpp"

class Image;

// Pictures by web address, such as players' photos. All who ask for one share its download, only a few downloads run at
// a time, and the pictures that were used last stay in memory. When one cannot be had nobody is called, and the next
// request tries again.
namespace RemoteImageLoader {
inline constexpr int32_t DefaultCacheSize = 15;
inline constexpr std::string_view CachePath = "imageCache/";

void LoadSprite(const Text& address, std::function<void(SpritePtr)> onLoaded, DiskCache disk = {});
// The image may be none. For a path that is no web address `afterSet` runs at once.
void LoadImage(Image* image, const Text& path, Action afterSet = {}, DiskCache disk = {});
void Preload(const Text& path, Action afterSet = {}, DiskCache disk = {});

bool LoadFromDisk(Image* image, const Text& url, int32_t diskCacheTTL);
bool hasCachedImageOnDisk(const Text& url, int32_t diskCacheTTL);
void clearCachedImage(const Text& url);

// A picture that drops out lives on for as long as something shows it.
class LRUSpriteCache {
public:
    SpritePtr Get(const Text& key);  // or none
    void Put(const Text& key, SpritePtr sprite);
    void Remove(const Text& key);
    void updateCacheCapacity(int32_t capacity) { _capacity = capacity < 1 ? DefaultCacheSize : capacity; }

private:
    int32_t _capacity = DefaultCacheSize;
    std::list<std::pair<Text, SpritePtr>> _recencyList;  // the one used last comes first
};
LRUSpriteCache& SpriteCache();
}  // namespace RemoteImageLoader

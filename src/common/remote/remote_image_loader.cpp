/*
 * Looks for a picture in memory, then on the device, then on the web, where addresses queue until
 * a slot is free. LoadSprite puts the callback on the address's list and queues the address once;
 * startNext sends while slots allow. A reply frees its slot, then either has the address queued
 * again after a pause or goes to the whole list through `deliver`. Bytes from the device and from
 * the web both pass through `keep`, which fills the memory cache.
 */
#include "common/remote/remote_image_loader.hpp"

#include <deque>

#include "base/life/guard.hpp"
#include "common/game/deferred.hpp"
#include "common/settings/config.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "engine/draw/image.hpp"
#include "engine/net/http.hpp"

namespace RemoteImageLoader {
namespace {
struct Wanted {
    Text address;
    DiskCache disk;
    int failures = 0;
};
struct Downloads {
    LRUSpriteCache spriteCache;
    // An entry lasts from the first request until `deliver`, also through the pauses between
    // tries, and so holds off a second download of the same address.
    std::unordered_map<Text, std::vector<std::function<void(SpritePtr)>>> loadList;
    std::deque<Wanted> pathsToLoad;
    // Requests sent and not yet answered; an address that pauses before its next try holds no
    // slot.
    int32_t threadsActive = 0;
};
PerWorld<Downloads> downloads;

// None when the bytes are no picture.
SpritePtr keep(const Text& address, const std::string& bytes) {
    SpritePtr sprite = Sprite::decode(bytes, "loadedImage-" + address.string());
    if (sprite == Sprite::placeholder()) return nullptr;
    SpriteCache().updateCacheCapacity(Helpers::settingInt("remote_image_cache_size", DefaultCacheSize));
    SpriteCache().Put(address, sprite);
    return sprite;
}

SpritePtr fromDisk(const Text& address, int32_t ttl) {
    DeviceCopy copy(CachePath, address);
    std::optional<std::string> bytes = copy.read(ttl);
    SpritePtr sprite = bytes ? keep(address, *bytes) : nullptr;
    // A file that is merely too old for this ttl stays, since a longer ttl may still accept it.
    if (bytes && !sprite) copy.remove();
    return sprite;
}

void deliver(const Text& address, DiskCache disk, const HttpReply& reply) {
    // This comes before any return or callback, so a failure leaves no entry that would block the
    // next request. The entry must exist, because `mapped` may not be called on an empty node.
    auto waiting = std::move(downloads->loadList.extract(address).mapped());
    SpritePtr sprite = reply.ok() ? keep(address, reply.bytes) : nullptr;
    if (!sprite) return Helpers::Log("Download Error: " + (reply.done ? std::to_string(reply.status) : reply.reason));
    if (disk.used) DeviceCopy(CachePath, address).write(reply.bytes);
    for (auto& onLoaded : waiting) guard("after a picture", [&] { onLoaded(sprite); });
}

// A browser keeps its own limit.
bool slotFree() {
    // A setting of 0 or less still lets one download run, otherwise the queue would never move.
    return Config::HardwarePlatform() == HardwarePlatform::WebGL ||
           downloads->threadsActive < std::max(1, Helpers::settingInt("concurrent_image_loads", 1));
}

void startNext();

void fetch(Wanted wanted) {
    downloads->pathsToLoad.push_back(std::move(wanted));
    startNext();
}

void startNext() {
    constexpr int tries = 7;
    constexpr double pause = 2;  // a phone that has just woken has its line a moment later
    while (!downloads->pathsToLoad.empty() && slotFree()) {
        Wanted next = std::move(downloads->pathsToLoad.front());
        downloads->pathsToLoad.pop_front();
        ++downloads->threadsActive;
        Http::current().send(HttpRequest::get(next.address.string()), [next](const HttpReply& reply) mutable {
            --downloads->threadsActive;
            // Only a reply that is not `done` raises the count; an error status goes to `deliver`
            // at once. Failures 1 to 6 each lead to a pause and another try, and the seventh is
            // delivered as a failure.
            bool unreachable = !reply.done && ++next.failures < tries;
            unreachable ? Game::DelayedCallback([next] { fetch(next); }, pause)
                        : deliver(next.address, next.disk, reply);
            // The freed slot can serve another address even while this one pauses.
            startNext();
        });
    }
}
}  // namespace

void LoadSprite(const Text& address, std::function<void(SpritePtr)> onLoaded, DiskCache disk) {
    SpritePtr sprite = SpriteCache().Get(address);
    if (!sprite && disk.used) sprite = fromDisk(address, disk.ttl);
    if (sprite) return onLoaded(sprite);

    auto [waiting, first] = downloads->loadList.try_emplace(address);
    waiting->second.push_back(std::move(onLoaded));
    // The disk settings of the first request hold for the download; those who join bring only a
    // callback.
    if (!first) return;
    fetch({address, disk});
}

void LoadImage(Image* image, const Text& path, Action afterSet, DiskCache disk) {
    // The view is tested when the picture comes, not when it is asked for. After a failed download
    // `set` is not called, so `afterSet` does not run either.
    auto set = [view = Ref(image), afterSet](const SpritePtr& sprite) {
        if (view && sprite) view->setSprite(sprite);
        if (afterSet) afterSet();
    };
    isWebAddress(path) ? LoadSprite(path, set, disk) : set(nullptr);
}

void Preload(const Text& path, Action afterSet, DiskCache disk) {
    LoadImage(nullptr, path, std::move(afterSet), disk);
}

bool LoadFromDisk(Image* image, const Text& url, int32_t diskCacheTTL) {
    SpritePtr sprite = fromDisk(url, diskCacheTTL);
    if (sprite && image) image->setSprite(sprite);
    return sprite != nullptr;
}

bool hasCachedImageOnDisk(const Text& url, int32_t diskCacheTTL) {
    return DeviceCopy(CachePath, url).fresh(diskCacheTTL);
}

void clearCachedImage(const Text& url) {
    // A picture held in memory stays there.
    DeviceCopy(CachePath, url).remove();
}

LRUSpriteCache& SpriteCache() {
    return downloads->spriteCache;
}

SpritePtr LRUSpriteCache::Get(const Text& key) {
    auto found = std::ranges::find(_recencyList, key, &std::pair<Text, SpritePtr>::first);
    if (found == _recencyList.end()) return nullptr;
    // Splicing moves the node itself, so `found` still points to the entry afterwards.
    _recencyList.splice(_recencyList.begin(), _recencyList, found);
    return found->second;
}

void LRUSpriteCache::Put(const Text& key, SpritePtr sprite) {
    // Removing first keeps keys unique and stops an old entry of this key from pushing out
    // another. With 15 others held and a capacity of 15, the last one drops and the new one makes
    // 15 again.
    Remove(key);
    while (std::ssize(_recencyList) >= _capacity) _recencyList.pop_back();
    _recencyList.emplace_front(key, std::move(sprite));
}

void LRUSpriteCache::Remove(const Text& key) {
    _recencyList.remove_if([&](auto& entry) { return entry.first == key; });
}
}  // namespace RemoteImageLoader

/*
 * Gets a sound for a path from memory, else from the device, else from the web, and keeps each
 * decoded clip in memory under its resolved address. Requests for an address that is already on
 * its way join its list, which the reply takes out and then calls through.
 */
#include "common/remote/remote_audio_loader.hpp"

#include "base/life/guard.hpp"
#include "common/settings/config.hpp"
#include "common/settings/settings.hpp"
#include "engine/net/http.hpp"
#include "engine/sound/sound.hpp"

namespace RemoteAudioLoader {
namespace {
using ClipPtr = std::shared_ptr<SoundClip>;

struct Clips {
    std::unordered_map<std::string, ClipPtr> cache;
    std::unordered_map<std::string, std::vector<std::function<void(ClipPtr)>>> loadList;
};
PerWorld<Clips> clips;

std::string resolve(const Text& path) {
    if (auto setting = Convert::parseInteger(path.view()))
        return Helpers::settingString(static_cast<int32_t>(*setting)).string();
    return isWebAddress(path) ? path.string() : Config::ServerAddress() + "/" + path.string();
}

// None when the bytes are no sound.
ClipPtr keepClip(const std::string& address, const std::string& bytes) {
    ClipPtr clip = SoundClip::fromBytes(address, bytes);
    // A clip of length 0 is not stored, so the cache never answers with one.
    return clip->length() > 0 ? clips->cache[address] = clip : nullptr;
}
}  // namespace

void LoadClip(std::function<void(ClipPtr)> callback, const Text& path, DiskCache disk) {
    std::string address = resolve(path);
    if (address.empty()) return;  // the log has told of the missing setting
    if (auto known = clips->cache.find(address); known != clips->cache.end()) return callback(known->second);

    DeviceCopy copy("audioCache/", address);
    if (std::optional<std::string> kept = disk.used ? copy.read(disk.ttl) : std::nullopt) {
        if (ClipPtr clip = keepClip(address, *kept)) return callback(clip);
        // Left in place, these bytes would fail again at each request until they expired.
        copy.remove();
    }

    auto [waiting, first] = clips->loadList.try_emplace(address);
    waiting->second.push_back(std::move(callback));
    // Only the request that made the entry sends; later ones just leave their callback.
    if (!first) return;
    Http::current().send(HttpRequest::get(address), [address, copy, disk](const HttpReply& reply) {
        // Taking the entry out before anything else lets the next request download again after a
        // failure, and lets a callback ask for the same address.
        auto callbacks = std::move(clips->loadList.extract(address).mapped());
        ClipPtr clip = reply.ok() ? keepClip(address, reply.bytes) : nullptr;
        if (!clip) return Log::warning(address + " cannot be had");
        if (disk.used) copy.write(reply.bytes);
        for (auto& each : callbacks) guard("after a clip", [&] { each(clip); });
    });
}
}  // namespace RemoteAudioLoader

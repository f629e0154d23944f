#include "common/detail/fetched.hpp"

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/value/convert.hpp"
#include "common/settings/config.hpp"
#include "common/settings/settings.hpp"
#include "engine/files/file_name.hpp"
#include "engine/net/http.hpp"
#include "engine/packs/pack_load.hpp"
#include "engine/sound/sound.hpp"
#include "engine/template/template.hpp"

namespace Fetched {
void loadLanguagePacks(const Text&, std::function<void()> callback) {
    callback();
}

namespace {
PerWorld<std::unordered_map<Text, std::shared_ptr<const ContentPack>>> packs;

PerWorld<std::unordered_map<std::string, std::shared_ptr<SoundClip>>> clips;

std::shared_ptr<const ContentPack> pack(const Text& name) {
    auto found = packs->find(name);
    return found == packs->end() ? nullptr : found->second;
}
std::string_view lastPart(std::string_view path) {
    return path.substr(path.rfind('/') + 1);
}
}  // namespace

void loadBundle(const Text& name, std::function<void()> callback) {
    PackLoad::start(name)->whenEnded([name, callback](PackLoad& load) {
        if (!load.ready()) return Log::error("the pack " + name.string() + ": " + load.error());
        auto pack = load.pack();
        if (packs->emplace(name, pack).second && pack->has("atlas", "json"))
            Sprite::addAtlas(*pack->read("atlas", "json"), [pack](std::string_view file) {
                return pack->read(FileName::stem(file), FileName::type(file));
            });
        callback();
    });
}
void loadBundles(std::vector<Text> names, Action callback) {
    if (names.empty()) return callback();
    Text next = names.front();
    names.erase(names.begin());
    auto rest = [names = std::move(names), callback = std::move(callback)] { loadBundles(names, callback); };
    if (bundleExists(next)) return rest();
    loadBundle(next, std::move(rest));
}
bool bundleExists(const Text& name) {
    return pack(name) != nullptr;
}

std::optional<std::string> fileFrom(const Text& bundle, const Text& path, std::string_view type) {
    auto from = pack(bundle);
    return from && from->has(lastPart(path), type) ? from->read(lastPart(path), type) : std::nullopt;
}
std::shared_ptr<const Template> templateFrom(const Text& bundle, const Text& path) {
    auto text = fileFrom(bundle, path, "json");
    return text ? Template::read(path, *text) : nullptr;
}
SpritePtr pictureFrom(const Text& bundle, const Text& path) {
    return pack(bundle) && Sprite::exists(path) ? Sprite::find(path) : nullptr;
}
std::shared_ptr<SoundClip> clipFrom(const Text& bundle, const Text& path) {
    std::string name = bundle.string() + "/" + path.string();
    auto& known = (*clips)[name];
    if (known) return known;
    if (auto bytes = fileFrom(bundle, path, "ogg")) return known = SoundClip::fromBytes(name, std::move(*bytes));
    return known = Sound::current().find("voices/" + name);
}

void loadRemoteClip(const Text& address, std::function<void(std::shared_ptr<SoundClip>)> callback) {
    std::string from = address.string();
    if (auto setting = Convert::integer32(address)) from = Helpers::settingString(*setting).string();
    if (!from.starts_with("http://") && !from.starts_with("https://")) from = Config::ServerAddress() + "/" + from;
    if (auto known = (*clips)[from]) return callback(known);
    Http::current().send(HttpRequest::get(from), [from, callback](const HttpReply& reply) {
        if (!reply.ok()) return Log::warning("the music " + from + " cannot be had");
        callback((*clips)[from] = SoundClip::fromBytes(from, reply.bytes));
    });
}

void loadRemotePicture(const Text& address, std::function<void(SpritePtr)> callback) {
    Http::current().send(HttpRequest::get(address.string()), [address, callback](const HttpReply& reply) {
        if (reply.ok()) return callback(Sprite::decode(reply.bytes, address));
        Log::warning("the picture " + address.string() + " cannot be had");
    });
}
}  // namespace Fetched

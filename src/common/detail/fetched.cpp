#include "common/detail/fetched.hpp"

#include "base/codec/digest.hpp"
#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/value/convert.hpp"
#include "common/content/asset_bundle_loader.hpp"
#include "common/settings/config.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "engine/files/files.hpp"
#include "engine/net/http.hpp"
#include "engine/packs/pack_art.hpp"
#include "engine/packs/pack_load.hpp"
#include "engine/sound/sound.hpp"
#include "engine/template/template.hpp"
#include "framework/core/threader.hpp"

namespace Fetched {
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

void load(const Text& name, std::function<void(bool ready)> onEnd) {
    PackLoad::start(name)->whenEnded([name, onEnd](PackLoad& load) {
        auto pack = load.pack();
        if (!pack)
            Log::error("the pack " + name.string() + ": " + load.error());
        else if (packs->emplace(name, pack).second)
            addPackArt(pack);
        (*AssetBundleLoader::OnBundleDownloadCompleted)(name);
        onEnd(pack != nullptr);
    });
}

// Kept on the device for a week. `use` says whether the bytes are what they should be.
void loadRemote(const std::string& address, const char* folder, std::function<bool(const std::string&)> use) {
    constexpr double week = 604'800;
    std::string file = folder + Digest::md5(address);
    if (Files::cache().age(file).value_or(week) < week)
        if (std::optional<std::string> kept = Files::cache().read(file); kept && use(*kept)) return;

    Http::current().send(HttpRequest::get(address), [address, file, use = std::move(use)](const HttpReply& reply) {
        if (!reply.ok() || !use(reply.bytes)) return Log::warning(address + " cannot be had");
        Files::cache().write(file, reply.bytes);
    });
}
}  // namespace

void loadBundle(const Text& name, std::function<void()> callback) {
    load(name, [callback](bool ready) {
        if (ready) callback();
    });
}
void loadLanguagePacks(const Text& code, Action callback) {
    auto packsOnTheWay = std::make_shared<Threader>(1, std::move(callback));
    for (TypeRow& row : TypeSelect::Select("asset_bundles")) {
        if (row.getString("lang") != code || bundleExists(row.getString("name"))) continue;
        packsOnTheWay->claim();
        load(row.getString("name"), [packsOnTheWay](bool) { packsOnTheWay->release(); });
    }
    packsOnTheWay->release();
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
    loadRemote(from, "audioCache/", [from, callback](const std::string& bytes) {
        auto clip = SoundClip::fromBytes(from, bytes);
        if (clip->length() == 0) return false;
        callback((*clips)[from] = clip);
        return true;
    });
}

void loadRemotePicture(const Text& address, std::function<void(SpritePtr)> callback) {
    loadRemote(address.string(), "imageCache/", [address, callback](const std::string& bytes) {
        SpritePtr picture = Sprite::decode(bytes, address);
        if (picture == Sprite::placeholder()) return false;
        callback(picture);
        return true;
    });
}
}  // namespace Fetched

bool AssetBundleLoader::BundleExists(const Text& bundleName) {
    return Fetched::bundleExists(bundleName);
}
void AssetBundleLoader::LoadAssetBundle(const Text& bundleName, Action callback, Action onBundleFailed) {
    TypeTablePtr rows = TypeSelect::Select("asset_bundles");
    if (rows && rows->firstWhere("name", bundleName)) return Fetched::load(bundleName, [=](bool) { callback(); });
    Log::error("bundle failed to load: " + bundleName.string());
    if (onBundleFailed) onBundleFailed();
}

#include "common/detail/elsewhere.hpp"

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "engine/files/file_name.hpp"
#include "engine/net/http.hpp"
#include "engine/packs/pack_load.hpp"
#include "engine/template/template.hpp"
#include "framework/root/game.hpp"

namespace elsewhere {
Text allianceName() {
    Alliance* club = Game::Me() ? Game::Me()->alliance() : nullptr;
    return club ? club->name() : Text();
}

void loadLanguagePacks(const Text&, std::function<void()> callback) {
    callback();
}

namespace {
PerWorld<std::unordered_map<Text, std::shared_ptr<const ContentPack>>> packs;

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
bool bundleExists(const Text& name) {
    return pack(name) != nullptr;
}

std::shared_ptr<const Template> templateFrom(const Text& bundle, const Text& path) {
    auto from = pack(bundle);
    auto text = from ? from->read(lastPart(path), "json") : std::nullopt;
    return text ? Template::read(path, *text) : nullptr;
}
SpritePtr pictureFrom(const Text& bundle, const Text& path) {
    return pack(bundle) && Sprite::exists(path) ? Sprite::find(path) : nullptr;
}

void loadRemotePicture(const Text& address, std::function<void(SpritePtr)> callback) {
    Http::current().send(HttpRequest::get(address.string()), [address, callback](const HttpReply& reply) {
        if (reply.ok()) return callback(Sprite::decode(reply.bytes, address));
        Log::warning("the picture " + address.string() + " cannot be had");
    });
}
}  // namespace elsewhere

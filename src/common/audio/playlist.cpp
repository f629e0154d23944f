/*
 * Turns the playlist names in templates into shared MusicPlayListDefinition objects. ConvertType
 * hands a name to find, which looks in the playlists cache, then reads the JSON from the game's
 * resources or from a pack and keeps the result. The conversions for clips and tracks fill in the
 * entries.
 */
#include "common/audio/playlist.hpp"

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "common/settings/settings.hpp"
#include "engine/files/files.hpp"
#include "engine/sound/sound.hpp"

using Track = MusicPlayListDefinition::MusicTrack;

// An empty name or no value gives null; a value that is neither a clip nor text goes to
// registry::wrongKind.
SoundClipPtr ConvertType<SoundClipPtr>::read(const Value& value, Resolver*) {
    if (auto* boxed = value.as<SoundClipPtr>()) return *boxed;
    const Text* wanted = value.ifText();
    if (!wanted && !value.none()) registry::wrongKind("a sound's name", value);
    return wanted && !wanted->empty() ? Sound::current().clip(*wanted) : nullptr;
}

PlaylistPtr ConvertType<PlaylistPtr>::read(const Value& value, Resolver*) {
    if (auto* boxed = value.as<PlaylistPtr>()) return *boxed;
    return MusicPlayListDefinition::find(value);
}

template <>
struct ConvertType<Track> : ConvertStruct<Track> {};
// The member loaded is left out, as it is filled by the fetch in MusicPlayer and not by the file.
template <>
const std::vector<Field> ConvertStruct<Track>::fields{field("clip", &Track::clip),
                                                      field("clipInPack", &Track::clipInPack),
                                                      field("loadClipFrom", &Track::loadClipFrom),
                                                      field("inStepWith", &Track::inStepWith),
                                                      field("fadeInTime", &Track::fadeInTime),
                                                      field("fadeOutTime", &Track::fadeOutTime),
                                                      field("pitchPercent", &Track::pitchPercent),
                                                      field("volume", &Track::volume),
                                                      field("loop", &Track::loop)};

namespace {
// Nothing here removes a list, so asking twice gives the same pointer, by which MusicPlayer::play
// tells whether a list is already the current one.
PerWorld<std::unordered_map<Text, PlaylistPtr>> playlists;

Value readFile(const TemplateSource& source) {
    if (!source.bundle.empty()) {
        auto text = AssetBundleLoader::ReadFromBundle(source.bundle, source.path, "json");
        return text ? Json::read(*text) : Value();
    }
    return Files::readJson(Files::resources(), "sound/playlists/" + source.path.string() + ".json");
}
}  // namespace

PlaylistPtr MusicPlayListDefinition::find(const TemplateSource& source) {
    if (source.path.empty()) return nullptr;
    // The slash keeps the game's own "/lobby" apart from a pack's "pack/lobby".
    Text name = source.bundle.string() + "/" + source.path.string();
    if (auto known = playlists->find(name); known != playlists->end()) return known->second;

    // This outcome is not cached, so the list can be found later, once its pack is there.
    if (!source.bundle.empty() && !AssetBundleLoader::BundleExists(source.bundle)) {
        Log::warning("no " + name.string() + " without its pack");
        return nullptr;
    }
    PlaylistPtr made;
    guard("playlist", [&] {
        Value file = readFile(source);
        if (!file.ifMap()) throw GameError("there is no " + name.string());
        auto playlist = std::make_shared<MusicPlayListDefinition>();
        playlist->tracks = ConvertType<std::vector<Track>>::read(file["tracks"], nullptr);
        for (Track& track : playlist->tracks)
            if (!track.clipInPack.empty())
                track.clip = AssetBundleLoader::LoadObjectFromBundle(source.bundle, track.clipInPack);
        playlist->shuffle = file["shuffle"].flag();
        // MusicPlayer::startNext takes the remainder by the track count, so a list without tracks
        // must not get out.
        if (playlist->tracks.empty()) throw GameError(name.string() + " has no tracks");
        // Set last, so after a throw it is still null and nothing goes into the cache.
        made = playlist;
    });
    if (made) playlists->emplace(name, made);
    return made;
}

bool Track::loadable() const {
    if (loadClipFrom.empty()) return false;
    // Text that is no whole number, such as a path, counts as loadable at once. A number is taken
    // as a setting's id, and is loadable only while that setting holds something.
    auto setting = Convert::integer(loadClipFrom);
    return !setting || !Helpers::settingString(static_cast<int32_t>(*setting)).empty();
}

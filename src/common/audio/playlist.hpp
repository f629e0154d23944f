#pragma once

#include "common/audio/clip_field.hpp"
#include "common/templates/template_source.hpp"

class MusicPlayListDefinition;
using PlaylistPtr = std::shared_ptr<MusicPlayListDefinition>;

// What music is played, and how: a file in `sound/playlists`, or in a content pack. Whoever asks for the same one gets
// the same one, so that music which plays already just goes on.
//
//   {"shuffle": true, "tracks": [{"clip": "music/lobby", "fadeInTime": 0.3, "volume": 0.8}]}
class MusicPlayListDefinition {
public:
    struct MusicTrack {
        SoundClipPtr clip = {};  // came with the game
        Text clipInPack = {};    // or lies beside the list in its pack
        // Is fetched: an address, a path on the game's server, or the id of a setting that holds one.
        Text loadClipFrom = {};
        // When a clip plays that has this in its name, the track takes over where it has come to: for variations of
        // one piece.
        Text inStepWith = {};
        float fadeInTime = 0.5f, fadeOutTime = 0.5f;  // seconds
        float pitchPercent = 1;
        float volume = 1;
        bool loop = false;

        SoundClipPtr loaded = {};  // what was fetched

        const SoundClipPtr& playableClip() const { return loaded ? loaded : clip; }
        bool loadable() const;
    };

    // None, and a log line, when there is no such list. A pack must have been loaded.
    static PlaylistPtr find(const TemplateSource& source);

    std::vector<MusicTrack> tracks;
    bool shuffle = false;

    size_t trackCount() const { return tracks.size(); }  // at least 1
    MusicTrack& operator[](size_t index) { return tracks[index]; }
};

// In templates: "lobby".
template <>
struct ConvertType<PlaylistPtr> {
    static constexpr const char* name = "playlist";
    static PlaylistPtr read(const Value& value, Resolver* resolver);
    static Value write(const PlaylistPtr& playlist) { return playlist ? Value::box(playlist) : Value(); }
};

#pragma once

#include <vector>

#include "common/audio/clip_field.hpp"
#include "engine/sound/sound.hpp"

// PlaySound("tap", {.volume = 0.5f})
struct HowToPlay {
    float volume = 1, pitch = 1;
    bool force = false;    // also when as many sounds play as may
    Action callback = {};  // after the clip's length, also when it was stopped
};

// How many sounds of one kind may be heard at once: a few, then more when there is need, up to a limit that only what
// must be heard goes beyond. The same sound twice in one moment, as when several prizes land together, is heard once:
// it would only be louder.
struct SoundPool {
    int initialSources = 3;
    int maxSources = 10;
    bool expandable = true;

    // None when there is no room. `how` goes before what the options say of volume and pitch.
    Ref<SoundSource> play(SoundClipPtr clip, HowToPlay how, SoundOptions options);
    // Of this clip, or all.
    void fadeOut(double seconds, const SoundClip* clip = nullptr);

    // A clip of a pack; none, with a log line, when it has no such.
    static SoundClipPtr clipFrom(const Text& bundle, const Text& path);

private:
    std::vector<Ref<SoundSource>> _playing;
    int _room = 0;
};

// In templates: {"maxSources": 20}.
template <>
struct ConvertType<SoundPool> : ConvertStruct<SoundPool> {};

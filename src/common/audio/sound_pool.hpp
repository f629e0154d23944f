#pragma once

#include <vector>

#include "common/audio/clip_field.hpp"
#include "engine/sound/sound.hpp"

// How many sounds of one kind may be heard at once: a few, then more when there is need, up to a limit that only what
// must be heard goes beyond.
struct SoundPool {
    int initialSources = 3;
    int maxSources = 10;
    bool expandable = true;

    // None when there is no room. The callback comes after the clip's length, also when the sound was stopped.
    Ref<SoundSource> play(SoundClipPtr clip, SoundOptions options, bool forcePlay, Action callback);
    // Of this clip, or all.
    void fadeOut(double seconds, const SoundClip* clip = nullptr);

private:
    std::vector<Ref<SoundSource>> _playing;
    int _room = 0;
};

// In templates: {"maxSources": 20}.
template <>
struct ConvertType<SoundPool> : ConvertStruct<SoundPool> {};

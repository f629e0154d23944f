#pragma once

#include "common/audio/only_player.hpp"
#include "common/audio/sound_pool.hpp"

// Plays the game's short sounds: taps, counters, wins. Clips are named as in "effects/tap", or "tap" for short. While
// it is mute nothing is played, none is returned, and no callback comes: never let the game wait for one.
class SoundPlayer : public OnlyPlayer<SoundPlayer> {
    REGISTERED_CLASS
public:
    enum class IncludeAudioFileLocaiton { Yes, No, Auto };  // Auto: with the folder in front, else as it is
    enum class Kind { Normal, Priority };
    enum class Times { Once, ForEver };
    using Source = Ref<SoundSource>;  // reads as none when the sound has ended

    static constexpr const char* muteSetting = "soundMute";

    static Source PlaySoundClip(const SoundClipPtr& clip, HowToPlay how = {});
    static Source PlaySound(const Text& path, HowToPlay how = {},
                            IncludeAudioFileLocaiton location = IncludeAudioFileLocaiton::Auto);
    static void PlayRandomSound(const std::vector<Text>& paths, HowToPlay how = {});
    static void PlaySoundFromKey(const Text& key, HowToPlay how = {});  // its name in the table "sound_effects"
    static void PlaySoundFromAssetBundle(const Text& bundle, const Text& path, HowToPlay how = {});
    static void PlayRandomSoundFromAssetBundle(const Text& bundle, const std::vector<Text>& paths, HowToPlay how = {});

    // What must be heard above the others. The music steps back meanwhile, unless it loops.
    static Source PlayPrioritySound(const Text& path, HowToPlay how = {}, Times times = Times::Once);
    static Source PlayPrioritySoundClip(const SoundClipPtr& clip, HowToPlay how = {}, Times times = Times::Once);

    // Until the source is stopped.
    static Source PlayLoopingSound(const Text& path, HowToPlay how = {}, Kind kind = Kind::Normal);
    static Source PlayLoopingSoundClip(const SoundClipPtr& clip, HowToPlay how = {}, Kind kind = Kind::Normal);

    static void StopSound(const SoundClipPtr& clip, double fadeDuration = 0.25);
    static void ClearAllPlayingSounds(double fadeDuration = 0.25);

    const Text& audioFileLocation() const { return _audioFileLocation; }
    void setAudioFileLocation(const Text& folder) { _audioFileLocation = folder; }

private:
    static SoundClipPtr load(const Text& path, IncludeAudioFileLocaiton location);
    static Source play(const SoundClipPtr& clip, HowToPlay how, Kind kind, Times times);
    void leadFor(double seconds);

    Text _audioFileLocation{"effects/"};
    Text _normalGroup{"effects"}, _priorityGroup{"priority"};
    SoundPool _pool;
    double _leadsUntil = 0;  // game time
};

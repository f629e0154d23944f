#pragma once

#include "common/audio/sound_pool.hpp"
#include "engine/scene/component.hpp"

// Plays the game's short sounds: taps, counters, wins. There is one, which outlives all screens. Clips are named as in
// "effects/tap", or "tap" for short. Without a player, or while the player of the game has switched sounds off, nothing
// is played, none is returned, and no callback comes: never let the game wait for one.
class SoundPlayer : public Component {
    REGISTERED_CLASS
public:
    enum class IncludeAudioFileLocaiton { Yes, No, Auto };  // Auto: with the folder in front, else as it is
    using Source = Ref<SoundSource>;                        // reads as none when the sound has ended

    static bool SingletonExists() { return Singleton() != nullptr; }
    static SoundPlayer* Singleton();  // or none
    static bool Mute();
    static void setMute(bool mute);  // what plays already goes on

    static Source PlaySoundClip(const SoundClipPtr& clip, float volume = 1, float pitch = 1, bool forcePlay = false,
                                Action callback = {});
    static Source PlaySound(const Text& path, float volume = 1, float pitch = 1, bool forcePlay = false,
                            Action callback = {}, IncludeAudioFileLocaiton location = IncludeAudioFileLocaiton::Auto);
    static void PlayRandomSound(const std::vector<Text>& paths, float volume = 1, float pitch = 1,
                                bool forcePlay = false, Action callback = {});
    // By its name in the table "sound_effects".
    static void PlaySoundFromKey(const Text& key, float volume = 1, float pitch = 1, bool forcePlay = false,
                                 Action callback = {});

    // What must be heard above the others; the music steps back meanwhile.
    static Source PlayPrioritySound(const Text& path, float volume = 1, float pitch = 1, bool forcePlay = false,
                                    Action callback = {}, bool looping = false);
    static Source PlayPrioritySoundClip(const SoundClipPtr& clip, float volume = 1, float pitch = 1,
                                        bool forcePlay = false, Action callback = {}, bool looping = false);

    // Until the source is stopped.
    static Source PlayLoopingSound(const Text& path, float volume = 1, float pitch = 1, bool forcePlay = false,
                                   Action callback = {}, bool priority = false);
    static Source PlayLoopingSoundClip(const SoundClipPtr& clip, float volume = 1, float pitch = 1,
                                       bool forcePlay = false, Action callback = {}, bool priority = false);

    static void PlaySoundFromAssetBundle(const Text& bundle, const Text& path, float volume = 1, float pitch = 1,
                                         bool forcePlay = false, Action callback = {});
    static void PlayRandomSoundFromAssetBundle(const Text& bundle, const std::vector<Text>& paths, float volume = 1,
                                               float pitch = 1, bool forcePlay = false, Action callback = {});

    static void StopSound(const SoundClipPtr& clip, double fadeDuration = 0.25);
    static void ClearAllPlayingSounds(double fadeDuration = 0.25);

    const Text& audioFileLocation() const { return _audioFileLocation; }
    void setAudioFileLocation(const Text& folder) { _audioFileLocation = folder; }

private:
    enum class Kind { Normal, Priority };
    void onCreated() override;
    static SoundClipPtr load(const Text& path, IncludeAudioFileLocaiton location);
    static Source play(const SoundClipPtr& clip, SoundOptions options, Kind kind, bool forcePlay, Action callback);
    void leadFor(double seconds);

    Text _audioFileLocation{"effects/"};
    Text _normalGroup{"effects"}, _priorityGroup{"priority"};
    SoundPool _pool;
    double _leadsUntil = 0;  // game time
};

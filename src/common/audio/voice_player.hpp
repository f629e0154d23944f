#pragma once

#include "common/audio/sound_pool.hpp"
#include "engine/scene/component.hpp"

class MonoModal;

// Speaks: the calls of the balls above all, in the player's language. There is one, which outlives all screens. Without
// it, or while voices are switched off, nothing is spoken and no callback comes.
class VoicePlayer : public Component {
    REGISTERED_CLASS
public:
    static bool SingletonExists() { return Singleton() != nullptr; }
    static VoicePlayer* Singleton();  // or none
    static bool Mute();
    static void setMute(bool mute);

    static void PlayVoice(const Text& path, float volume = 1, float pitch = 1, bool forcePlay = false,
                          Action callback = {});
    static void PlayVoice(const SoundClipPtr& audioClip, float volume = 1, float pitch = 1, bool forcePlay = false,
                          Action callback = {});
    static void PlayVoiceFromAssetBundle(const Text& bundle, const Text& path, float volume = 1, float pitch = 1,
                                         bool forcePlay = false, Action callback = {});
    // From the pack of the player's language: "voices_de" for "voices".
    static void PlayLocalizedVoiceFromAssetBundle(const Text& bundle, const Text& path, float volume = 1,
                                                  float pitch = 1, bool forcePlay = false, bool fallbackEnglish = true,
                                                  Action callback = {});

    // Everything else steps back, so that each word is heard.
    static void DuckAudio(double fadeOutTime = 0.01);
    static void UnDuckAudio(double fadeInTime = 0.01);
    static void DuckAudioForDuration(double time, double fadeTime = 0.01);

    const Text& soundFileLocation() const { return _soundFileLocation; }
    void setSoundFileLocation(const Text& folder) { _soundFileLocation = folder; }

private:
    void onCreated() override;

    Text _soundFileLocation{"voices/"};
    Text _group{"voices"};
    SoundPool _pool;
};

// Calls the balls of a bingo room: the letter, then the number. It stands beside the room's BingoHallInvoker.
class BingoHallVoice : public Component {
    REGISTERED_CLASS
public:
    void playBallCalled(std::string_view letter, int number);

private:
    void onCreated() override;
    void roomCreated(MonoModal& room);

    Text _voices{"voices"};
};

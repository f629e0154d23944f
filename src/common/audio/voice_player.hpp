#pragma once

#include "common/audio/only_player.hpp"
#include "common/audio/sound_pool.hpp"

class MonoModal;

// Speaks: the calls of the balls above all, in the player's language. While it is mute nothing is spoken and no
// callback comes.
class VoicePlayer : public OnlyPlayer<VoicePlayer> {
    REGISTERED_CLASS
public:
    static constexpr const char* muteSetting = "voicesMuted";

    static void PlayVoice(const Text& path, HowToPlay how = {});
    static void PlayVoice(const SoundClipPtr& audioClip, HowToPlay how = {});
    static void PlayVoiceFromAssetBundle(const Text& bundle, const Text& path, HowToPlay how = {});
    // From the pack of the player's language: "voices_de" for "voices".
    static void PlayLocalizedVoiceFromAssetBundle(const Text& bundle, const Text& path, HowToPlay how = {},
                                                  bool fallbackEnglish = true);
    // The letter, then the number.
    static void CallBall(const Text& bundle, std::string_view letter, int number);

    // Everything else steps back, so that each word is heard.
    static void DuckAudio(double fadeOutTime = 0.01);
    static void UnDuckAudio(double fadeInTime = 0.01);
    static void DuckAudioForDuration(double time, double fadeTime = 0.01);

    const Text& soundFileLocation() const { return _soundFileLocation; }
    void setSoundFileLocation(const Text& folder) { _soundFileLocation = folder; }

private:
    Text _soundFileLocation{"voices/"};
    Text _group{"voices"};
    SoundPool _pool;
};

// Calls the balls of a bingo room. It stands beside the room's BingoHallInvoker.
class BingoHallVoice : public Component {
    REGISTERED_CLASS
public:
    void playBallCalled(std::string_view letter, int number);

private:
    void onCreated() override;
    void roomCreated(MonoModal& room);

    Text _voices{"voices"};
};

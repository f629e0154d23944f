#pragma once

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/sound/mixer.hpp"
#include "engine/sound/source.hpp"

class SoundOutput;
class SoundVoice;

// How a sound is played that nobody holds on to.
struct SoundOptions {
    float volume = 1, pitch = 1;
    bool loop = false;
    std::string group = "effects";
    int priority = 0;
    Action onEnd = {};  // at the clip's own end, not when it is stopped
};

// All sound of the game: finds clips, keeps the mixer, and plays the sources once a frame. Until an output is opened
// all is silent, but runs the same.
class Sound {
public:
    using Ear = std::function<void(const int16_t* stereo, size_t frames)>;

    static Sound& current();

    Sound();
    ~Sound();

    bool openCard();                       // false without a sound card
    bool listen(Ear ear);                  // hears every frame at 44,100 Hz in place of the card
    bool record(const std::string& path);  // listens into a WAV file
    void close();

    // Clips by names like "effects/tap", from the resources' folder "sound", where the mixer's set-up is too.
    std::shared_ptr<SoundClip> find(std::string_view name);  // none without such a file
    std::shared_ptr<SoundClip> clip(std::string_view name);  // logs a missing one; it then ends at once

    // The handle reads as none when the sound has ended.
    Ref<SoundSource> play(std::shared_ptr<SoundClip> clip, SoundOptions options = {});
    Ref<SoundSource> play(std::string_view name, SoundOptions options = {});

    Mixer& mixer() { return _mixer; }

    // While the game is in the background.
    void pause(bool pause);

    // Once a frame, by the frame loop.
    void update(double seconds);

private:
    friend class SoundSource;
    struct Playing;
    struct Tail;

    void add(SoundSource& source);
    bool giveVoice(Playing& playing);
    void hear(double seconds);
    void feed();
    void advance(double seconds);
    void reconnect(double seconds);

    Mixer _mixer;
    std::map<std::string, std::shared_ptr<SoundClip>, std::less<>> _clips;
    std::set<std::string> _missing;  // those that were logged

    std::vector<std::unique_ptr<Playing>> _playing;  // in the order they began
    std::unique_ptr<SoundOutput> _output;
    std::vector<Tail> _tails;
    Ear _ear;
    double _unheard = 0;  // part of a frame that is still to be rendered
    double _untilCheck = 0;
    bool _cardLost = false, _paused = false;
};

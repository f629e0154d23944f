#pragma once

#include <memory>
#include <string>

#include "base/life/event.hpp"
#include "engine/sound/clip.hpp"

// Plays one clip at a time. It keeps time by the game's clock, whether anybody hears it or not, so all goes on alike
// without a sound card. What is set takes effect with the frame's sound, and ends are noticed there too, never inside
// a call. A source that dies falls silent.
class SoundSource : public Tracked {
public:
    const std::shared_ptr<SoundClip>& clip() const { return _clip; }
    void setClip(std::shared_ptr<SoundClip> clip);  // another one stops what plays

    float volume() const { return _volume; }
    void setVolume(float volume);  // 1 as recorded, at most 2; ends a fade
    float pitch() const { return _pitch; }
    void setPitch(float pitch);  // 1 as recorded; also the speed
    bool loop() const { return _loop; }
    void setLoop(bool loop) { _loop = loop; }
    const std::string& group() const { return _group; }  // of the mixer
    void setGroup(std::string group) { _group = std::move(group); }
    int priority() const { return _priority; }  // who is heard when too many play
    void setPriority(int priority) { _priority = priority; }

    void play(double from = 0);                     // seconds into the clip
    void playInStepWith(const SoundSource& other);  // begins exactly where the other one has come to
    void stop();
    void fadeTo(float volume, double seconds);
    void fadeOut(double seconds);  // then stops; the volume stays at 0
    bool isPlaying() const { return _playing; }

    double position() const { return _position; }  // seconds into the clip
    void seek(double position);

    // The clip has come to its end by itself; a broken or missing one does so at once, and one that is still on its way
    // when nobody knows any more what it was about. Loops have no end.
    Event<> onEnd;

private:
    friend class Sound;
    void begin(double from);
    void fade(double seconds);

    std::shared_ptr<SoundClip> _clip;
    std::string _group;
    float _volume = 1, _pitch = 1;
    int _priority = 0;
    bool _loop = false, _playing = false;
    bool _jumped = false;  // what is heard must begin anew at the position
    double _position = 0;
    double _late = 0;                // seconds that it has waited for its clip
    Ref<const SoundSource> _leader;  // until it is heard

    struct Fade {
        float from = 0, to = 0;
        double passed = 0, duration = 0;
        bool thenStop = false;
    };
    Fade _fade;
};

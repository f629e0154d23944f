#pragma once

#include <AL/alc.h>

#include <cstdint>
#include <deque>
#include <memory>
#include <vector>

#include "engine/sound/clip.hpp"

// Where sound comes out: the device's card, or a loopback that renders on demand, for tests and recordings.
class SoundOutput {
public:
    static constexpr int rate = 44100;

    static std::unique_ptr<SoundOutput> card();      // none without one
    static std::unique_ptr<SoundOutput> loopback();  // none where the sound library has no such thing
    ~SoundOutput();

    void use();              // before anything else is done with the output or its voices
    bool connected() const;  // a card can be pulled out
    void pause(bool pause);
    void render(int16_t* stereo, size_t frames);  // the loopback only

private:
    explicit SoundOutput(ALCdevice* device) : _device(device) {}
    bool createContext(std::vector<int> attributes);

    ALCdevice* _device;
    ALCcontext* _context = nullptr;
};

// One clip on its way to the output, a second and a half ahead of what is heard. Feed it every frame.
class SoundVoice {
public:
    SoundVoice(SoundClip& clip, int64_t frame, bool loop);
    ~SoundVoice();
    SoundVoice(const SoundVoice&) = delete;
    SoundVoice& operator=(const SoundVoice&) = delete;

    void set(float gain, float pitch);
    void feed();
    bool loops() const { return _loop; }
    double position() const;                                // of what is heard, in seconds into the clip
    bool done() const { return _atEnd && _queue.empty(); }  // all has been heard

private:
    void collect();

    ClipReader _reader;
    bool _loop;
    int _rate;
    int64_t _first, _length;
    unsigned _source = 0;
    struct Chunk {
        unsigned buffer;
        int64_t frames;
    };
    std::deque<Chunk> _queue;
    std::vector<unsigned> _spare;
    int64_t _heard = 0;  // frames of chunks that are through
    bool _atEnd = false;
};

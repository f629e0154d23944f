/*
 * Streams clips to OpenAL, on the sound card or on a loopback that renders when asked. SoundOutput
 * owns device and context; a SoundVoice owns one source and a queue of buffers, and its feed()
 * takes back the played buffers, fills them with newly decoded chunks and starts the source again
 * when it stands still. The voice's calls go to the current context, so use() has to come before a
 * voice is made, fed or destroyed, and voices have to go before their output.
 */
#include "engine/sound/output.hpp"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alext.h>

#include <array>

#include "engine/sound/limiter.hpp"

namespace {
// At 44,100 Hz a chunk lasts about 46 ms, and 32 of them about 1.49 s.
constexpr size_t chunkFrames = 2048, mostChunks = 32;
constexpr size_t firstChunks = 4, chunksEachTime = 2;  // decoding is spread over frames

template <class Function>
Function extension(ALCdevice* device, const char* name) {
    return reinterpret_cast<Function>(alcGetProcAddress(device, name));
}
}  // namespace

std::unique_ptr<SoundOutput> SoundOutput::card() {
    ALCdevice* device = alcOpenDevice(nullptr);
    if (!device) return nullptr;
    std::unique_ptr<SoundOutput> output(new SoundOutput(device));
    return output->createContext({ALC_FREQUENCY, rate, ALC_HRTF_SOFT, ALC_FALSE}) ? std::move(output) : nullptr;
}

std::unique_ptr<SoundOutput> SoundOutput::loopback() {
    if (!alcIsExtensionPresent(nullptr, "ALC_SOFT_loopback")) return nullptr;
    auto open = extension<LPALCLOOPBACKOPENDEVICESOFT>(nullptr, "alcLoopbackOpenDeviceSOFT");
    ALCdevice* device = open ? open(nullptr) : nullptr;
    if (!device) return nullptr;
    std::unique_ptr<SoundOutput> output(new SoundOutput(device));
    bool made = output->createContext({ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_SHORT_SOFT,
                                       ALC_FREQUENCY, rate, ALC_HRTF_SOFT, ALC_FALSE});
    return made ? std::move(output) : nullptr;
}

SoundOutput::~SoundOutput() {
    // The order counts: a context should not be current when it is destroyed, and a device cannot
    // be closed while it has one.
    if (alcGetCurrentContext() == _context) alcMakeContextCurrent(nullptr);
    if (_context) alcDestroyContext(_context);
    alcCloseDevice(_device);
}

bool SoundOutput::createContext(std::vector<int> attributes) {
    _context = Limiter::makeContext(_device, std::move(attributes));
    return _context != nullptr;
}

void SoundOutput::use() {
    if (alcGetCurrentContext() != _context) alcMakeContextCurrent(_context);
}

bool SoundOutput::connected() const {
    if (!alcIsExtensionPresent(_device, "ALC_EXT_disconnect")) return true;
    ALCint connected = ALC_TRUE;
    alcGetIntegerv(_device, ALC_CONNECTED, 1, &connected);
    return connected == ALC_TRUE;
}

void SoundOutput::pause(bool pause) {
    auto call = extension<LPALCDEVICEPAUSESOFT>(_device, pause ? "alcDevicePauseSOFT" : "alcDeviceResumeSOFT");
    if (call) call(_device);
}

void SoundOutput::render(int16_t* stereo, size_t frames) {
    static const auto call = extension<LPALCRENDERSAMPLESSOFT>(nullptr, "alcRenderSamplesSOFT");
    // The pointer is not tested, so this is for outputs from loopback(), which has found the
    // extension.
    call(_device, stereo, static_cast<ALCsizei>(frames));
}

SoundVoice::SoundVoice(SoundClip& clip, int64_t frame, bool loop)
    : _reader(clip, frame), _loop(loop), _rate(clip.rate()), _first(frame), _length(clip.frames()) {
    alGenSources(1, &_source);
    alSourcef(_source, AL_MAX_GAIN, 100);  // else nothing is louder than its recording
    // The recording's two sides go straight to the two speakers.
    alSourcei(_source, AL_SOURCE_RELATIVE, AL_TRUE);
    if (alIsExtensionPresent("AL_SOFT_direct_channels")) alSourcei(_source, AL_DIRECT_CHANNELS_SOFT, AL_TRUE);
}

SoundVoice::~SoundVoice() {
    alSourceStop(_source);
    // OpenAL refuses to delete a buffer that is still attached to a source.
    alSourcei(_source, AL_BUFFER, 0);
    for (const Chunk& chunk : _queue) alDeleteBuffers(1, &chunk.buffer);
    alDeleteBuffers(static_cast<int>(_spare.size()), _spare.data());
    alDeleteSources(1, &_source);
}

void SoundVoice::set(float gain, float pitch) {
    alSourcef(_source, AL_GAIN, gain);
    alSourcef(_source, AL_PITCH, pitch);
}

void SoundVoice::feed() {
    // Has to come before the restart below: a stopped source plays again from the head of its
    // queue, so played chunks left there would be heard twice.
    collect();
    // An empty queue asks for 4 chunks, one with 10 left for 12; so a new voice starts quickly and
    // fills up over later calls.
    size_t wanted = std::max(_queue.size() + chunksEachTime, firstChunks);
    std::array<int16_t, 2 * chunkFrames> samples;
    // What has been decoded before costs nothing, and the next frame may be a long one.
    while (!_atEnd && _queue.size() < mostChunks && (_queue.size() < wanted || _reader.hasReady(chunkFrames))) {
        size_t frames = _reader.read(samples.data(), chunkFrames, _loop);
        // A short read counts as the end of the clip. A clip that ends right at a chunk's edge
        // gives 0 frames next time, and no empty buffer is queued.
        _atEnd = frames < chunkFrames;
        if (frames == 0) break;
        unsigned buffer = 0;
        if (_spare.empty()) {
            alGenBuffers(1, &buffer);
        } else {
            buffer = _spare.back();
            _spare.pop_back();
        }
        alBufferData(buffer, AL_FORMAT_STEREO16, samples.data(), static_cast<int>(frames * 2 * sizeof(int16_t)), _rate);
        alSourceQueueBuffers(_source, 1, &buffer);
        _queue.push_back({buffer, static_cast<int64_t>(frames)});
    }

    // It also stops when a long frame let it run dry.
    ALint state = AL_PLAYING;
    alGetSourcei(_source, AL_SOURCE_STATE, &state);
    if (state != AL_PLAYING && !_queue.empty()) alSourcePlay(_source);
}

void SoundVoice::collect() {
    ALint through = 0;
    alGetSourcei(_source, AL_BUFFERS_PROCESSED, &through);
    for (; through > 0 && !_queue.empty(); --through) {
        unsigned buffer = 0;
        alSourceUnqueueBuffers(_source, 1, &buffer);
        _spare.push_back(buffer);
        _heard += _queue.front().frames;
        _queue.pop_front();
    }
}

double SoundVoice::position() const {
    ALint offset = 0;
    alGetSourcei(_source, AL_SAMPLE_OFFSET, &offset);
    // The offset counts from the head of the queue. A start at 44100, 3 full chunks through (6144)
    // and an offset of 1000 make 51244; in a loop of 50000 frames that wraps to 1244.
    int64_t frame = _first + _heard + offset;
    return static_cast<double>(frame % _length) / _rate;
}

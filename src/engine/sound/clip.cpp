#include "engine/sound/clip.hpp"

#include "base/log/log.hpp"
#include "engine/files/files.hpp"
#include "engine/sound/ogg.hpp"

namespace {
constexpr int shortSeconds = 12;
constexpr size_t mostBytes = 64 << 20;

std::shared_ptr<const std::string> readFile(const std::string& file) {
    auto bytes = Files::resources().read(file);
    return bytes ? std::make_shared<const std::string>(std::move(*bytes)) : nullptr;
}

void toStereo(int16_t* samples, size_t frames) {
    for (size_t i = frames; i-- > 0;) samples[2 * i] = samples[2 * i + 1] = samples[i];
}
}  // namespace

// What has been decoded of a short clip so far, and the reader that goes on from there.
struct SoundClip::Decoded {
    std::unique_ptr<OggReader> reader;
    int channels = 1;
    std::vector<int16_t> samples;

    int64_t frames() const { return static_cast<int64_t>(samples.size()) / channels; }

    void reach(int64_t frame) {
        constexpr size_t step = 2048;
        while (reader && frames() < frame) {
            size_t before = samples.size();
            samples.resize(before + step * static_cast<size_t>(channels));
            size_t got = reader->read(samples.data() + before, step);
            samples.resize(before + got * static_cast<size_t>(channels));
            if (got < step) reader.reset();
        }
    }
};

SoundClip::~SoundClip() = default;

std::shared_ptr<SoundClip> SoundClip::fromFile(std::string name) {
    std::shared_ptr<SoundClip> clip(new SoundClip(std::move(name)));
    clip->_file = "sound/" + clip->_name + ".ogg";
    if (!Files::resources().exists(clip->_file)) return nullptr;
    return clip;  // read when it is first played: of many nothing is ever heard
}

std::shared_ptr<SoundClip> SoundClip::fromBytes(std::string name, std::string bytes) {
    std::shared_ptr<SoundClip> clip(new SoundClip(std::move(name)));
    clip->_bytes = std::make_shared<const std::string>(std::move(bytes));
    clip->load();
    return clip;
}

std::shared_ptr<SoundClip> SoundClip::missing(std::string name) {
    std::shared_ptr<SoundClip> clip(new SoundClip(std::move(name)));
    clip->_broken = true;
    return clip;
}

// Learns the sound's length and whether it can be played at all. Does nothing when it is loaded.
bool SoundClip::load() {
    if (_broken) return false;
    if (_bytes && (_decoded || isLong())) return true;
    if (!_bytes) _bytes = readFile(_file);
    if (!_bytes && Files::resources().comes(_file)) return false;
    std::string why = "its file is gone";
    std::unique_ptr<OggReader> reader;
    if (_bytes && _bytes->size() > mostBytes)
        why = "it is too large";
    else if (_bytes)
        reader = OggReader::open(_bytes, why);
    if (!reader) {
        Log::warning("Cannot play the sound " + _name + ": " + why);
        _broken = true;
        _rate = 0;
        return false;
    }
    _rate = reader->rate();
    _frames = reader->frames();
    if (isLong()) return true;
    _decoded = std::make_shared<Decoded>();
    _decoded->channels = reader->channels();
    _decoded->reader = std::move(reader);
    return true;
}

bool SoundClip::waits() {
    return !load() && !_broken;
}

void SoundClip::unload() {
    _decoded.reset();
    if (!_file.empty()) _bytes.reset();
}

bool SoundClip::isLong() const {
    return _frames > int64_t{_rate} * shortSeconds;
}

std::unique_ptr<OggReader> SoundClip::open() {
    std::string why;
    return OggReader::open(_bytes, why);
}

ClipReader::ClipReader(SoundClip& clip, int64_t frame) : _frame(frame) {
    if (!clip.load()) return;
    _end = clip.frames();
    _decoded = clip._decoded;
    if (_decoded) return;
    _stream = clip.open();
    if (_stream && frame > 0) _stream->seek(frame);
}
ClipReader::~ClipReader() = default;

size_t ClipReader::read(int16_t* stereo, size_t frames, bool loop) {
    size_t done = 0;
    while (done < frames) {
        size_t got = readOn(stereo + 2 * done, frames - done);
        done += got;
        if (got > 0) continue;
        if (!loop || _frame == 0) break;
        _frame = 0;
        if (_stream && !_stream->seek(0)) break;
    }
    return done;
}

bool ClipReader::hasReady(size_t frames) const {
    return _decoded && (!_decoded->reader || _decoded->frames() >= _frame + static_cast<int64_t>(frames));
}

size_t ClipReader::readOn(int16_t* stereo, size_t frames) {
    frames = std::min(frames, static_cast<size_t>(std::max<int64_t>(_end - _frame, 0)));
    size_t got = 0;
    int channels = 1;
    if (_stream) {
        channels = _stream->channels();
        got = _stream->read(stereo, frames);
    } else if (_decoded) {
        channels = _decoded->channels;
        _decoded->reach(_frame + static_cast<int64_t>(frames));
        got = std::min(frames, static_cast<size_t>(std::max<int64_t>(_decoded->frames() - _frame, 0)));
        std::copy_n(_decoded->samples.data() + _frame * channels, got * static_cast<size_t>(channels), stereo);
    }
    if (channels == 1) toStereo(stereo, got);
    _frame += static_cast<int64_t>(got);
    return got;
}

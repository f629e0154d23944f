#include "engine/sound/ogg.hpp"

#define STB_VORBIS_NO_STDIO
#define STB_VORBIS_NO_PUSHDATA_API
#include <stb/stb_vorbis.h>

#include <cstring>

#include "engine/sound/browser/page_sound.hpp"

// Browsers decode sounds only later, and not all of them know this kind: so the game reads its own ones itself, and the
// page those from outside.
struct OggReader::File {
    std::shared_ptr<const std::string> bytes;
    std::unique_ptr<stb_vorbis, void (*)(stb_vorbis*)> vorbis{nullptr, stb_vorbis_close};
    std::string_view rest;  // of the decoded samples

    static constexpr size_t frame = 2 * sizeof(int16_t);
    std::string_view samples() const { return std::string_view(*bytes).substr(PageSound::mark.size()); }
};

OggReader::OggReader() : _file(std::make_unique<File>()) {}
OggReader::~OggReader() = default;

std::unique_ptr<OggReader> OggReader::open(std::shared_ptr<const std::string> bytes, std::string& why) {
    std::unique_ptr<OggReader> reader(new OggReader);
    File& file = *reader->_file;
    file.bytes = std::move(bytes);
    if (file.bytes->starts_with(PageSound::mark)) {
        file.rest = file.samples();
        reader->_channels = 2;
        reader->_rate = PageSound::rate;
        reader->_frames = static_cast<int64_t>(file.rest.size() / File::frame);
        return reader;
    }
    int error = 0;
    file.vorbis.reset(stb_vorbis_open_memory(reinterpret_cast<const unsigned char*>(file.bytes->data()),
                                             static_cast<int>(file.bytes->size()), &error, nullptr));
    stb_vorbis_info info = file.vorbis ? stb_vorbis_get_info(file.vorbis.get()) : stb_vorbis_info{};
    if (info.channels < 1 || info.channels > 2) {
        why = "it is no Ogg Vorbis file with one or two channels";
        return nullptr;
    }
    reader->_channels = info.channels;
    reader->_rate = static_cast<int>(info.sample_rate);
    reader->_frames = stb_vorbis_stream_length_in_samples(file.vorbis.get());
    return reader;
}

size_t OggReader::read(int16_t* samples, size_t frames) {
    if (!_file->vorbis) {
        frames = std::min(frames, _file->rest.size() / File::frame);
        std::memcpy(samples, _file->rest.data(), frames * File::frame);
        _file->rest.remove_prefix(frames * File::frame);
        return frames;
    }
    int most = static_cast<int>(frames) * _channels;
    return static_cast<size_t>(stb_vorbis_get_samples_short_interleaved(_file->vorbis.get(), _channels, samples, most));
}

bool OggReader::seek(int64_t frame) {
    if (_file->vorbis) return stb_vorbis_seek(_file->vorbis.get(), static_cast<unsigned>(frame)) != 0;
    std::string_view all = _file->samples();
    _file->rest = all.substr(std::min(all.size(), static_cast<size_t>(frame) * File::frame));
    return true;
}

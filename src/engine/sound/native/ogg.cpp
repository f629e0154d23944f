/*
 * Decodes Ogg Vorbis held in memory by way of vorbisfile, which fetches its bytes through the
 * callbacks of File. Opening goes from a check of the raw bytes to the headers and then to the
 * limits on channels, rate and length, and a reader comes out only when all of them hold.
 * Afterwards read() and seek() share one decoder position and the failed flag, which stays set
 * once raised.
 */
#include "engine/sound/ogg.hpp"

#define OV_EXCLUDE_STATIC_CALLBACKS
#include <vorbis/vorbisfile.h>

#include <cstring>

namespace {
constexpr int longestMinutes = 30;

// Sounds joined to a chain are of no use to us, and broken ones make the decoder leak. Each begins with a page of its
// own, marked as the first.
bool isOneSound(std::string_view bytes) {
    constexpr size_t flags = 5;
    constexpr char isFirst = 2;
    int sounds = 0;
    // Page lengths are not followed, so damaged ones do not matter. Bytes without a marked page
    // pass here too and are left for the decoder to refuse.
    for (size_t page = bytes.find("OggS"); page != bytes.npos; page = bytes.find("OggS", page + 1))
        if (page + flags < bytes.size() && (bytes[page + flags] & isFirst)) ++sounds;
    return sounds <= 1;
}
}  // namespace

struct OggReader::File {
    std::shared_ptr<const std::string> bytes;
    size_t at = 0;
    OggVorbis_File vorbis = {};
    bool open = false;
    bool failed = false;  // asked again after an error, the decoder would use what it has not set up

    ~File() {
        // A failed ov_open_callbacks has already cleared its struct, so only an opened one is
        // cleared here.
        if (open) ov_clear(&vorbis);
    }

    static size_t read(void* to, size_t size, size_t count, void* source) {
        auto& file = *static_cast<File*>(source);
        // The difference cannot wrap, since seek() keeps the position between 0 and the size.
        size_t take = std::min(size * count, file.bytes->size() - file.at);
        std::memcpy(to, file.bytes->data() + file.at, take);
        file.at += take;
        return size ? take / size : 0;
    }
    static int seek(void* source, ogg_int64_t offset, int whence) {
        auto& file = *static_cast<File*>(source);
        auto size = static_cast<ogg_int64_t>(file.bytes->size());
        ogg_int64_t from = whence == SEEK_SET ? 0 : whence == SEEK_CUR ? static_cast<ogg_int64_t>(file.at) : size;
        // Checked before adding, so a huge offset cannot overflow: with 100 bytes and the position
        // at 40, SEEK_CUR takes -40 to 60.
        if (offset < -from || offset > size - from) return -1;
        file.at = static_cast<size_t>(from + offset);
        return 0;
    }
    static long tell(void* source) { return static_cast<long>(static_cast<File*>(source)->at); }
};

OggReader::OggReader() : _file(std::make_unique<File>()) {}
OggReader::~OggReader() = default;

std::unique_ptr<OggReader> OggReader::open(std::shared_ptr<const std::string> bytes, std::string& why) {
    if (!isOneSound(*bytes)) {
        why = "it holds several sounds";
        return nullptr;
    }
    std::unique_ptr<OggReader> reader(new OggReader);
    File& file = *reader->_file;
    file.bytes = std::move(bytes);
    if (ov_open_callbacks(&file, &file.vorbis, nullptr, 0, {&File::read, &File::seek, nullptr, &File::tell}) != 0) {
        why = "it is no Ogg Vorbis file";
        return nullptr;
    }
    file.open = true;

    const vorbis_info* info = ov_info(&file.vorbis, -1);
    reader->_channels = info->channels;
    reader->_rate = static_cast<int>(info->rate);
    reader->_frames = ov_pcm_total(&file.vorbis, -1);
    // The rate has to be tested before the length: it keeps the product below at 96000 * 60 * 30 =
    // 172,800,000 or less, which fits a 32-bit long.
    if (info->channels < 1 || info->channels > 2)
        why = "it has " + std::to_string(info->channels) + " channels";
    else if (info->rate < 8000 || info->rate > 96000)
        why = "it has " + std::to_string(info->rate) + " frames a second";
    else if (reader->_frames <= 0)
        why = "it is empty";
    else if (reader->_frames > info->rate * 60 * longestMinutes)
        why = "it is longer than " + std::to_string(longestMinutes) + " minutes";
    else
        return reader;
    return nullptr;
}

size_t OggReader::read(int16_t* samples, size_t frames) {
    const size_t frameSize = sizeof(int16_t) * static_cast<size_t>(_channels);
    size_t done = 0;
    while (done < frames && !_file->failed) {
        int stream;
        auto* to = reinterpret_cast<char*>(samples) + done * frameSize;
        // One call may give far fewer bytes than asked for, hence the loop. The arguments ask for
        // little-endian, signed 16-bit samples.
        long got = ov_read(&_file->vorbis, to, static_cast<int>((frames - done) * frameSize), 0, 2, 1, &stream);
        if (got == 0) break;
        if (got > 0)
            done += static_cast<size_t>(got) / frameSize;
        else if (got != OV_HOLE)  // a gap can be played over
            _file->failed = true;
    }
    return done;
}

bool OggReader::seek(int64_t frame) {
    if (_file->failed) return false;
    _file->failed = ov_pcm_seek(&_file->vorbis, frame) != 0;
    return !_file->failed;
}

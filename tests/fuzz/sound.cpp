// Downloaded sounds may hold anything. Whatever opens is played to its end, around its loop, and from its middle.

#include <ogg/ogg.h>

#include <array>
#include <cstring>

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "engine/sound/clip.hpp"

extern "C" size_t LLVMFuzzerMutate(uint8_t* data, size_t size, size_t most);

// Pages with a wrong checksum are skipped, so changed ones get a right one: else nothing would reach the decoder.
extern "C" size_t LLVMFuzzerCustomMutator(uint8_t* data, size_t size, size_t most, unsigned) {
    size = LLVMFuzzerMutate(data, size, most);
    for (size_t at = 0; at + 27 <= size;) {
        size_t header = 27 + data[at + 26], body = 0;
        if (std::memcmp(data + at, "OggS", 4) != 0 || at + header > size) {
            ++at;
            continue;
        }
        for (size_t i = 27; i < header; ++i) body += data[at + i];
        body = std::min(body, size - at - header);
        ogg_page page{data + at, static_cast<long>(header), data + at + header, static_cast<long>(body)};
        ogg_page_checksum_set(&page);
        at += header + body;
    }
    return size;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    World world;
    World::Enter enter(world);
    Log::setQuiet(true);
    auto clip = SoundClip::fromBytes("fuzz", std::string(reinterpret_cast<const char*>(data), size));
    if (clip->length() <= 0) return 0;

    std::array<int16_t, 2 * 2048> samples;
    for (int64_t from : {int64_t{0}, clip->frames() / 2}) {
        ClipReader reader(*clip, from);
        for (int i = 0; i < 30; ++i)
            if (reader.read(samples.data(), 2048, from > 0) < 2048) break;
    }
    return 0;
}

#include "engine/assets/picture.hpp"
#include "base/life/world.hpp"
#include "base/log/log.hpp"

// Downloaded pictures: whatever the bytes are, there is a picture of the promised size or none.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static World world;
    static World::Enter enter(world);
    Log::setQuiet(true);
    auto picture = Picture::decode({reinterpret_cast<const char*>(data), size}, "fuzz");
    auto pixels = picture ? static_cast<size_t>(picture->width) * static_cast<size_t>(picture->height) : 0;
    return !picture || picture->bytes.size() == pixels * 4 ? 0 : (__builtin_trap(), 0);
}

#include "engine/assets/picture.hpp"

#include "base/life/world.hpp"
#include "base/log/log.hpp"

// Downloaded pictures: whatever the bytes are, there is a picture of the promised size or none.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    World world;
    World::Enter inside(world);
    Log::setQuiet(true);
    auto picture = Picture::decode({reinterpret_cast<const char*>(data), size}, "fuzz");
    if (picture &&
        picture->bytes.size() != static_cast<size_t>(picture->width) * static_cast<size_t>(picture->height) * 4)
        __builtin_trap();
    return 0;
}

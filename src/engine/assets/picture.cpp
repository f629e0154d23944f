#include "engine/assets/picture.hpp"

#include <cstdlib>
#include <cstring>

#include "base/codec/gzip.hpp"
#include "engine/assets/pixel_file.hpp"

// The writer's own compression takes ten times as long: a player who shares a picture would see the game stand still.
static unsigned char* compressPng(unsigned char* bytes, int size, int* compressedSize, int) {
    std::string packed = Gzip::packZlib({reinterpret_cast<char*>(bytes), static_cast<size_t>(size)});
    auto* copy = static_cast<unsigned char*>(std::malloc(packed.size()));  // the writer frees it
    if (copy) std::memcpy(copy, packed.data(), packed.size());
    *compressedSize = static_cast<int>(packed.size());
    return copy;
}
#define STBIW_ZLIB_COMPRESS compressPng

#define STBI_WRITE_NO_STDIO
#define STB_IMAGE_WRITE_STATIC
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image_write.h>
#define STB_IMAGE_RESIZE_STATIC
#define STB_IMAGE_RESIZE_IMPLEMENTATION
#include <stb/stb_image_resize.h>

Picture::Picture(int w, int h, int c)
    : width(w),
      height(h),
      channels(c),
      bytes(static_cast<size_t>(w) * static_cast<size_t>(h) * static_cast<size_t>(c)) {}

Picture Picture::unpack(std::string_view file) {
    PixelFile::Pixels pixels = PixelFile::decode(file);
    Picture picture;
    if (!pixels.bytes) return picture;
    picture.width = pixels.width;
    picture.height = pixels.height;
    picture.channels = pixels.channels;
    picture.premultiplied = true;
    picture.bytes = PixelBytes(std::move(pixels.bytes), pixels.size());
    return picture;
}

std::string Picture::png() const {
    std::string file;
    auto write = [](void* to, void* data, int size) {
        static_cast<std::string*>(to)->append(static_cast<char*>(data), static_cast<size_t>(size));
    };
    constexpr int fromTheLeft = 1;  // each pixel as its difference; to try all five ways for each row takes long
    stbi_write_force_png_filter = fromTheLeft;
    if (!empty()) stbi_write_png_to_func(write, &file, width, height, channels, bytes.data(), width * channels);
    return file;
}

Picture Picture::resized(int newWidth, int newHeight) const {
    Picture result(std::max(newWidth, 1), std::max(newHeight, 1), channels);
    result.premultiplied = premultiplied;
    if (empty()) return result;
    stbir_resize_uint8_generic(bytes.data(), width, height, 0, result.bytes.data(), result.width, result.height, 0,
                               channels, channels == 4 ? 3 : STBIR_ALPHA_CHANNEL_NONE,
                               premultiplied ? STBIR_FLAG_ALPHA_PREMULTIPLIED : 0, STBIR_EDGE_CLAMP,
                               STBIR_FILTER_DEFAULT, STBIR_COLORSPACE_LINEAR, nullptr);
    return result;
}

Picture Picture::halved() const {
    Picture half;
    half.width = std::max(width / 2, 1);
    half.height = std::max(height / 2, 1);
    half.premultiplied = premultiplied;
    size_t size = static_cast<size_t>(half.width) * static_cast<size_t>(half.height) * 4;
    half.bytes = PixelBytes(std::unique_ptr<uint8_t[]>(new uint8_t[size]), size);
    auto read = [](const uint8_t* pixel) {
        uint32_t value;
        std::memcpy(&value, pixel, 4);
        return value;
    };
    size_t right = width > 1 ? 4 : 0;
    for (int y = 0; y < half.height; ++y) {
        const uint8_t *above = at(0, y * 2), *below = height > 1 ? at(0, y * 2 + 1) : above;
        uint8_t* to = half.at(0, y);
        for (int x = 0; x < half.width; ++x, above += 8, below += 8, to += 4) {
            // Two bytes at a time, with room between them for the sum.
            uint32_t a = read(above), b = read(above + right), c = read(below), d = read(below + right);
            constexpr uint32_t even = 0x00ff00ff, round = 0x00020002;
            uint32_t low = ((a & even) + (b & even) + (c & even) + (d & even) + round) >> 2 & even;
            uint32_t high = ((a >> 8 & even) + (b >> 8 & even) + (c >> 8 & even) + (d >> 8 & even) + round) >> 2 & even;
            uint32_t mean = low | high << 8;
            std::memcpy(to, &mean, 4);
        }
    }
    return half;
}

void Picture::premultiply() {
    if (premultiplied || channels != 4) return;
    premultiplied = true;
    for (size_t i = 0; i + 3 < bytes.size(); i += 4) {
        unsigned alpha = bytes[i + 3];
        if (alpha == 255) continue;
        for (size_t part = i; part < i + 3; ++part)
            bytes[part] = static_cast<uint8_t>((bytes[part] * alpha + 127) / 255);
    }
}

#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

// The pictures that the build makes for the game: atlas pages and glyph fields, without loss, in a form that a phone
// unpacks several times faster than PNG. Four channels are premultiplied RGBA, one is alpha. Rows go from the top down
// without gaps, ready for a texture.
namespace PixelFile {
struct Pixels {
    int width = 0;
    int height = 0;
    int channels = 0;  // 4 or 1
    std::unique_ptr<uint8_t[]> bytes;

    Pixels() = default;
    Pixels(int w, int h, int c);  // not cleared
    size_t size() const { return static_cast<size_t>(width) * height * channels; }
    uint8_t* at(int x, int y) { return &bytes[(static_cast<size_t>(y) * width + x) * channels]; }
    const uint8_t* at(int x, int y) const { return &bytes[(static_cast<size_t>(y) * width + x) * channels]; }
};

std::string encode(const Pixels& pixels);

// No bytes when the file is broken.
Pixels decode(std::string_view file);
}  // namespace PixelFile

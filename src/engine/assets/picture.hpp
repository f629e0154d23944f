#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Pixels in memory: rows from the top down, without gaps. Four channels are red, green, blue and opacity; one channel
// is a mask or a glyph field.
struct Picture {
    int width = 0;
    int height = 0;
    int channels = 4;
    bool premultiplied = false;  // colours already multiplied with their opacity, as atlas pages are
    std::vector<uint8_t> bytes;

    Picture() = default;
    Picture(int w, int h, int c = 4);

    bool empty() const { return bytes.empty(); }
    uint8_t* at(int x, int y) { return &bytes[index(x, y)]; }
    const uint8_t* at(int x, int y) const { return &bytes[index(x, y)]; }

    // A PNG or JPEG file. None, with a log line that names it, when it is broken, something else, or too large.
    static std::optional<Picture> decode(std::string_view file, std::string_view name);
    std::string png() const;
    Picture resized(int newWidth, int newHeight) const;
    void premultiply();

private:
    size_t index(int x, int y) const {
        return (static_cast<size_t>(y) * static_cast<size_t>(width) + static_cast<size_t>(x)) *
               static_cast<size_t>(channels);
    }
};

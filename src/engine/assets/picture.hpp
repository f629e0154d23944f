#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

// A row of bytes that can take over what somebody else has allocated: pages of pictures are too large to copy for fun.
class PixelBytes {
public:
    PixelBytes() = default;
    explicit PixelBytes(size_t size) : _bytes(std::make_unique<uint8_t[]>(size)), _size(size) {}
    PixelBytes(std::unique_ptr<uint8_t[]> bytes, size_t size) : _bytes(std::move(bytes)), _size(size) {}
    PixelBytes(const PixelBytes& other) : _bytes(new uint8_t[other._size]), _size(other._size) {
        std::copy_n(other.data(), _size, data());
    }
    PixelBytes(PixelBytes&& other) noexcept : _bytes(std::move(other._bytes)), _size(std::exchange(other._size, 0)) {}
    PixelBytes& operator=(PixelBytes other) noexcept {
        std::swap(_bytes, other._bytes);
        std::swap(_size, other._size);
        return *this;
    }

    size_t size() const { return _size; }
    bool empty() const { return _size == 0; }
    uint8_t* data() { return _bytes.get(); }
    const uint8_t* data() const { return _bytes.get(); }
    uint8_t* begin() { return data(); }
    uint8_t* end() { return data() + _size; }
    const uint8_t* begin() const { return data(); }
    const uint8_t* end() const { return data() + _size; }
    uint8_t& operator[](size_t at) { return _bytes[at]; }
    const uint8_t& operator[](size_t at) const { return _bytes[at]; }

    friend bool operator==(const PixelBytes& a, const PixelBytes& b) {
        return std::equal(a.begin(), a.end(), b.begin(), b.end());
    }

private:
    std::unique_ptr<uint8_t[]> _bytes;
    size_t _size = 0;
};

// Pixels in memory: rows from the top down, without gaps. Four channels are red, green, blue and opacity; one channel
// is a mask or a glyph field.
struct Picture {
    int width = 0;
    int height = 0;
    int channels = 4;
    bool premultiplied = false;  // colours already multiplied with their opacity, as atlas pages are
    PixelBytes bytes;

    Picture() = default;
    Picture(int w, int h, int c = 4);  // all clear

    bool empty() const { return bytes.empty(); }
    uint8_t* at(int x, int y) { return &bytes[index(x, y)]; }
    const uint8_t* at(int x, int y) const { return &bytes[index(x, y)]; }

    // A PNG or JPEG file. None, with a log line that names it, when it is broken, something else, or too large.
    static std::optional<Picture> decode(std::string_view file, std::string_view name);
    // A page that the build has packed (see pixel_file.hpp); empty when it is broken.
    static Picture unpack(std::string_view file);
    std::string png() const;
    Picture resized(int newWidth, int newHeight) const;
    // Of colours: each pixel the mean of four.
    Picture halved() const;
    void premultiply();

private:
    size_t index(int x, int y) const {
        return (static_cast<size_t>(y) * static_cast<size_t>(width) + static_cast<size_t>(x)) *
               static_cast<size_t>(channels);
    }
};

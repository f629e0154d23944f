#include "engine/assets/picture.hpp"

#include <png.h>
#include <turbojpeg.h>
#include <zlib.h>

#include <cstring>
#include <vector>

#include "base/log/log.hpp"
#include "engine/assets/pixel_file.hpp"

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

namespace {
constexpr int largestSide = 4096;  // of any phone's texture

// Each gives the reason why there is no picture, or none.
std::string checkSize(int width, int height) {
    if (width > 0 && height > 0 && width <= largestSide && height <= largestSide) return {};
    return "too large, " + std::to_string(width) + " x " + std::to_string(height);
}

// A small file can unpack to gigabytes, and the library would patiently read them all.
bool unpacksTooFar(std::string_view file, size_t most) {
    z_stream stream{};
    if (inflateInit(&stream) != Z_OK) return true;
    auto* bytes = reinterpret_cast<const unsigned char*>(file.data());
    std::vector<unsigned char> unread(1 << 16);
    int state = Z_OK;
    for (size_t at = 8; at + 12 <= file.size() && state == Z_OK && stream.total_out <= most;) {
        size_t size = png_get_uint_32(bytes + at);
        size = std::min(size, file.size() - at - 12);
        stream.next_in = const_cast<unsigned char*>(bytes + at + 8);
        stream.avail_in = file.substr(at + 4, 4) == "IDAT" ? static_cast<uInt>(size) : 0;
        while (stream.avail_in > 0 && state == Z_OK && stream.total_out <= most) {
            stream.next_out = unread.data();
            stream.avail_out = static_cast<uInt>(unread.size());
            state = inflate(&stream, Z_NO_FLUSH);
        }
        at += size + 12;
    }
    inflateEnd(&stream);
    return stream.total_out > most;
}

std::string decodePng(std::string_view file, Picture& picture) {
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    struct Free {
        png_image& png;
        ~Free() { png_image_free(&png); }
    } free{png};
    if (!png_image_begin_read_from_memory(&png, file.data(), file.size())) return png.message;
    int width = static_cast<int>(png.width), height = static_cast<int>(png.height);
    if (std::string problem = checkSize(width, height); !problem.empty()) return problem;
    // At most eight bytes for each pixel, and one for each row of up to seven passes.
    if (unpacksTooFar(file, static_cast<size_t>(width) * static_cast<size_t>(height) * 8 + 16 * largestSide))
        return "more data than it has pixels";
    png.format = PNG_FORMAT_RGBA;
    picture = Picture(width, height);
    return png_image_finish_read(&png, nullptr, picture.bytes.data(), 0, nullptr) ? "" : png.message;
}

std::string decodeJpeg(std::string_view file, Picture& picture) {
    std::unique_ptr<void, int (*)(void*)> jpeg(tjInitDecompress(), tjDestroy);
    auto* bytes = reinterpret_cast<const unsigned char*>(file.data());
    int width = 0, height = 0, sampling = 0, space = 0;
    if (tjDecompressHeader3(jpeg.get(), bytes, file.size(), &width, &height, &sampling, &space) != 0)
        return tjGetErrorStr2(jpeg.get());
    if (std::string problem = checkSize(width, height); !problem.empty()) return problem;
    picture = Picture(width, height);
    int result = tjDecompress2(jpeg.get(), bytes, file.size(), picture.bytes.data(), width, 0, height, TJPF_RGBA,
                               TJFLAG_LIMITSCANS);
    // Many cameras write files that deserve a warning.
    return result == 0 || tjGetErrorCode(jpeg.get()) == TJERR_WARNING ? "" : tjGetErrorStr2(jpeg.get());
}
}  // namespace

std::optional<Picture> Picture::decode(std::string_view file, std::string_view name) {
    Picture picture;
    std::string problem = file.starts_with("\x89PNG")    ? decodePng(file, picture)
                          : file.starts_with("\xff\xd8") ? decodeJpeg(file, picture)
                                                         : "neither PNG nor JPEG";
    if (problem.empty()) return picture;
    Log::warning("picture " + std::string(name) + ": " + problem);
    return std::nullopt;
}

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

#include <png.h>
#include <turbojpeg.h>
#include <zlib.h>

#include "base/log/log.hpp"
#include "engine/assets/picture.hpp"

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

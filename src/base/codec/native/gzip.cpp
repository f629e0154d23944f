#include "base/codec/gzip.hpp"

#include <zlib.h>

#include <algorithm>
#include <limits>

#include "base/life/guard.hpp"

namespace {

constexpr int window = 15;
constexpr int withGzipHeader = 16;
constexpr int withEitherHeader = 32;

z_stream reading(std::string_view bytes) {
    z_stream stream{};
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    stream.avail_in = static_cast<uInt>(bytes.size());
    return stream;
}

std::string packed(std::string_view bytes, int header, int level) {
    if (bytes.size() > std::numeric_limits<uInt>::max()) throw GameError("too much to pack at once");
    z_stream stream = reading(bytes);
    if (deflateInit2(&stream, level, Z_DEFLATED, window + header, 8, Z_DEFAULT_STRATEGY) != Z_OK)
        throw GameError("packing could not begin");

    std::string result(deflateBound(&stream, bytes.size()), '\0');
    stream.next_out = reinterpret_cast<Bytef*>(result.data());
    stream.avail_out = static_cast<uInt>(result.size());
    int end = deflate(&stream, Z_FINISH);
    result.resize(stream.total_out);
    deflateEnd(&stream);
    if (end != Z_STREAM_END) throw GameError("packing stopped half-way");
    return result;
}

}  // namespace

std::string Gzip::pack(std::string_view bytes) {
    return packed(bytes, withGzipHeader, Z_DEFAULT_COMPRESSION);
}
std::string Gzip::packZlib(std::string_view bytes) {
    return packed(bytes, 0, Z_BEST_SPEED);
}

std::optional<std::string> Gzip::unpack(std::string_view packed, size_t limit) {
    if (packed.size() > std::numeric_limits<uInt>::max()) return std::nullopt;
    z_stream stream = reading(packed);
    if (inflateInit2(&stream, window + withEitherHeader) != Z_OK) return std::nullopt;

    std::string result;
    int state = Z_OK;
    while (state == Z_OK && result.size() <= limit) {
        // One byte more than allowed shows that there is too much.
        size_t done = result.size();
        size_t room = std::min(std::max(packed.size() * 4, done), limit + 1 - done);
        room = std::clamp<size_t>(room, 1, size_t{1} << 30);
        result.resize(done + room);
        stream.next_out = reinterpret_cast<Bytef*>(result.data() + done);
        stream.avail_out = static_cast<uInt>(room);
        state = inflate(&stream, Z_NO_FLUSH);
        result.resize(done + room - stream.avail_out);
    }
    bool whole = state == Z_STREAM_END && stream.avail_in == 0 && result.size() <= limit;
    inflateEnd(&stream);
    return whole ? std::optional(std::move(result)) : std::nullopt;
}

#include "engine/assets/pixel_file.hpp"

#include <algorithm>
#include <cstring>
#include <vector>

// A file is a head and then codes, row by row. Nothing reaches over the end of a row, and the row above the first is
// empty. Each code is one byte with up to four more behind it.
//
//   colours   00iiiiii           one of the last 64 colours, found by its hash
//             01rrggbb           the last colour, each channel changed by -2 to 1
//             10gggggg rrrrbbbb  the last colour, green changed by -32 to 31, red and blue by that and -8 to 7
//             110nnnnn           the last colour n + 1 times
//             111nnnnn           n + 1 pixels as in the row above
//             11111110 r g b     a colour with the last alpha
//             11111111 r g b a   a colour
//   alpha     aaaabbbb           two pixels: what each has more than the one above it, changed by a - 7 or b - 7
//             1110nnnn           n + 1 pixels without such a change
//             11110000 a         one pixel
//
// The highest n of a run (29 for colours, 15 for alpha) means that two bytes with the rest of its length follow.
namespace PixelFile {
namespace {
struct Head {
    char magic[4] = {'p', 'i', 'x', '1'};
    uint16_t width = 0;
    uint16_t height = 0;
    uint32_t channels = 0;
};

constexpr int largest = 8192;  // a side: more is a broken file
constexpr size_t spare = 8;    // empty bytes at the end, so that the length is checked once for each code

struct Colour {
    uint8_t r = 0, g = 0, b = 0, a = 0;
    bool operator==(const Colour&) const = default;
    unsigned hash() const { return (r * 3u + g * 5u + b * 7u + a * 11u) % 64; }
};

enum Code : uint8_t { Change = 0x40, BigChange = 0x80, Run = 0xC0, AboveRun = 0xE0, Opaque = 0xFE, Full = 0xFF };
enum AlphaCode : uint8_t { SteadyRun = 0xE0, Plain = 0xF0 };

void putRun(std::string& out, uint8_t code, size_t length, size_t most) {
    out += static_cast<char>(code | std::min(length - 1, most));
    if (length <= most) return;
    size_t rest = length - 1 - most;
    out += static_cast<char>(rest & 255);
    out += static_cast<char>(rest >> 8);
}

size_t readRun(const uint8_t*& in, size_t n, size_t most) {
    if (n < most) return n + 1;
    in += 2;
    return n + 1 + in[-2] + (in[-1] << 8);
}

void putColour(std::string& out, Colour last, Colour now) {
    int r = static_cast<int8_t>(now.r - last.r), g = static_cast<int8_t>(now.g - last.g);
    int b = static_cast<int8_t>(now.b - last.b), rg = static_cast<int8_t>(r - g), bg = static_cast<int8_t>(b - g);
    auto within = [](int value, int limit) { return value >= -limit && value < limit; };
    auto put = [&](int byte) { out += static_cast<char>(byte); };
    if (now.a == last.a && within(r, 2) && within(g, 2) && within(b, 2)) {
        put(Change | (r + 2) << 4 | (g + 2) << 2 | (b + 2));
    } else if (now.a == last.a && within(g, 32) && within(rg, 8) && within(bg, 8)) {
        put(BigChange | (g + 32));
        put((rg + 8) << 4 | (bg + 8));
    } else {
        put(now.a == last.a ? Opaque : Full);
        put(now.r), put(now.g), put(now.b);
        if (now.a != last.a) put(now.a);
    }
}

void encodeColours(std::string& out, const Colour* row, int width, int height) {
    std::vector<Colour> empty(width);
    Colour known[64], last;
    const Colour* above = empty.data();
    for (int y = 0; y < height; ++y, above = row, row += width)
        for (int x = 0; x < width;) {
            int same = 0, asAbove = 0;
            while (x + same < width && row[x + same] == last) ++same;
            while (x + asAbove < width && row[x + asAbove] == above[x + asAbove]) ++asAbove;
            Colour now = row[x];
            if (same > 0 && same >= asAbove) {
                putRun(out, Run, same, 29);
                x += same;
            } else if (asAbove > 0) {
                putRun(out, AboveRun, asAbove, 29);
                x += asAbove;
                last = row[x - 1];
            } else {
                if (known[now.hash()] == now)
                    out += static_cast<char>(now.hash());
                else
                    putColour(out, last, now);
                known[now.hash()] = last = now;
                ++x;
            }
        }
}

bool decodeColours(const uint8_t* in, const uint8_t* end, Colour* out, int width, int height) {
    std::vector<Colour> empty(width);
    Colour known[64], last;
    const Colour* above = empty.data();
    for (int y = 0; y < height; ++y) {
        Colour *row = out, *rowEnd = out + width;
        while (out < rowEnd) {
            if (in >= end) return false;
            uint8_t code = *in++;
            if (code >= Run && code < Opaque) {
                size_t length = readRun(in, code & 31, 29);
                if (length > static_cast<size_t>(rowEnd - out)) return false;
                if (code < AboveRun)
                    std::fill_n(out, length, last);
                else
                    std::copy_n(above + (out - row), length, out);
                out += length;
                last = out[-1];
                continue;
            }
            if (code < Change) {
                last = known[code];
            } else if (code < BigChange) {
                last.r += (code >> 4 & 3) - 2, last.g += (code >> 2 & 3) - 2, last.b += (code & 3) - 2;
            } else if (code < Run) {
                int g = (code & 63) - 32, others = *in++;
                last.r += g + (others >> 4) - 8, last.g += g, last.b += g + (others & 15) - 8;
            } else {
                last = {in[0], in[1], in[2], code == Full ? in[3] : last.a};
                in += code == Full ? 4 : 3;
            }
            *out++ = known[last.hash()] = last;
        }
        above = row;
    }
    return true;
}

void encodeAlpha(std::string& out, const uint8_t* row, int width, int height) {
    std::vector<uint8_t> empty(width);
    const uint8_t* above = empty.data();
    for (int y = 0; y < height; ++y, above = row, row += width) {
        auto more = [&](int x) { return x < 0 ? 0 : row[x] - above[x]; };
        auto change = [&](int x) { return static_cast<int8_t>(more(x) - more(x - 1)); };
        for (int x = 0; x < width;) {
            int steady = 0;
            while (x + steady < width && change(x + steady) == 0) ++steady;
            int a = change(x), b = x + 1 < width ? change(x + 1) : 99;
            if (steady > 3 || (steady > 0 && x + steady == width)) {
                putRun(out, SteadyRun, steady, 15);
                x += steady;
            } else if (a >= -7 && a <= 6 && b >= -7 && b <= 8) {
                out += static_cast<char>((a + 7) << 4 | (b + 7));
                x += 2;
            } else {
                out += static_cast<char>(Plain);
                out += static_cast<char>(row[x++]);
            }
        }
    }
}

bool decodeAlpha(const uint8_t* in, const uint8_t* end, uint8_t* out, int width, int height) {
    std::vector<uint8_t> empty(width);
    const uint8_t* above = empty.data();
    for (int y = 0; y < height; ++y) {
        uint8_t *row = out, *rowEnd = out + width;
        uint8_t more = 0;  // than the pixel above
        while (out < rowEnd) {
            if (in >= end) return false;
            uint8_t code = *in++;
            if (code < SteadyRun) {
                if (rowEnd - out < 2) return false;
                *out++ = *above++ + (more += (code >> 4) - 7);
                *out++ = *above++ + (more += (code & 15) - 7);
            } else if (code < Plain) {
                size_t length = readRun(in, code & 15, 15);
                if (length > static_cast<size_t>(rowEnd - out)) return false;
                for (size_t i = 0; i < length; ++i) out[i] = above[i] + more;
                out += length;
                above += length;
            } else {
                *out++ = *in;
                more = *in++ - *above++;
            }
        }
        above = row;
    }
    return true;
}
}  // namespace

Pixels::Pixels(int w, int h, int c)
    : width(w), height(h), channels(c), bytes(std::make_unique_for_overwrite<uint8_t[]>(size())) {}

std::string encode(const Pixels& pixels) {
    Head head;
    head.width = static_cast<uint16_t>(pixels.width);
    head.height = static_cast<uint16_t>(pixels.height);
    head.channels = static_cast<uint32_t>(pixels.channels);
    std::string out(reinterpret_cast<const char*>(&head), sizeof head);
    if (pixels.channels == 4)
        encodeColours(out, reinterpret_cast<const Colour*>(pixels.bytes.get()), pixels.width, pixels.height);
    else
        encodeAlpha(out, pixels.bytes.get(), pixels.width, pixels.height);
    return out.append(spare, '\0');
}

Pixels decode(std::string_view file) {
    Head head;
    if (file.size() < sizeof head + spare || std::memcmp(file.data(), head.magic, sizeof head.magic) != 0) return {};
    std::memcpy(&head, file.data(), sizeof head);
    if (head.channels != 4 && head.channels != 1) return {};
    if (head.width > largest || head.height > largest) return {};
    Pixels pixels(head.width, head.height, static_cast<int>(head.channels));
    auto* in = reinterpret_cast<const uint8_t*>(file.data()) + sizeof head;
    auto* end = reinterpret_cast<const uint8_t*>(file.data()) + file.size() - spare;
    bool whole = head.channels == 4
                     ? decodeColours(in, end, reinterpret_cast<Colour*>(pixels.bytes.get()), head.width, head.height)
                     : decodeAlpha(in, end, pixels.bytes.get(), head.width, head.height);
    return whole ? std::move(pixels) : Pixels{};
}
}  // namespace PixelFile

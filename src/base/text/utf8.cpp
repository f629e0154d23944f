/*
 * Checks, reads, writes and converts UTF-8, with decode() as the one place that judges bytes.
 * next() builds on it and takes off at least one byte, so loops over a text come to an end even
 * with broken input. append() is the way back, and fromUtf16() relies on it to replace lone
 * halves.
 */
#include "base/text/utf8.hpp"

#include <cstdint>
#include <cstring>

namespace {

bool follows(char c) {
    return (static_cast<unsigned char>(c) & 0xc0) == 0x80;
}

// Length of the code point at the start, with its value; 0 when there is none.
size_t decode(const char* at, size_t size, char32_t& code) {
    auto byte = [&](size_t i) { return static_cast<unsigned char>(at[i]); };
    unsigned char first = byte(0);
    if (first < 0x80) {
        code = first;
        return 1;
    }
    size_t length = first >= 0xf0 ? 4 : first >= 0xe0 ? 3 : 2;
    // Below 0xc2 are followers and leads that would spell ASCII in two bytes; above 0xf4 the value
    // would pass 0x10ffff. The size is checked before further bytes are read.
    if (first < 0xc2 || first > 0xf4 || size < length) return 0;

    // Keeps the bits behind the length mark. For c3 a9 that is 3, then 3 << 6 | 0x29 = 0xe9.
    code = first & (0x7f >> length);
    for (size_t i = 1; i < length; ++i) {
        if (!follows(at[i])) return 0;
        code = code << 6 | (byte(i) & 0x3f);
    }
    // Only the shortest form counts; for two bytes the check for 0xc2 has seen to it.
    bool tooLong = (length == 3 && code < 0x800) || (length == 4 && code < 0x10000);
    bool surrogate = code >= 0xd800 && code < 0xe000;
    return tooLong || surrogate || code > 0x10ffff ? 0 : length;
}

}  // namespace

size_t Utf8::validSize(std::string_view text) {
    const char* at = text.data();
    const char* end = at + text.size();
    while (at < end) {
        uint64_t eight;
        // Eight ASCII bytes have no top bit set and are passed at once. memcpy reads them at any
        // alignment.
        if (end - at >= 8 && (std::memcpy(&eight, at, 8), (eight & 0x8080808080808080u) == 0)) {
            at += 8;
            continue;
        }
        char32_t code;
        size_t length = decode(at, static_cast<size_t>(end - at), code);
        if (length == 0) break;
        at += length;
    }
    return static_cast<size_t>(at - text.data());
}

char32_t Utf8::next(std::string_view& text) {
    char32_t code;
    size_t length = decode(text.data(), text.size(), code);
    // A cut-off e2 82 at the end thus gives two replacement characters.
    text.remove_prefix(length ? length : 1);
    return length ? code : replacement;
}

void Utf8::append(std::string& to, char32_t code) {
    auto tail = [&](int shift) { to += static_cast<char>(0x80 | (code >> shift & 0x3f)); };
    if ((code >= 0xd800 && code < 0xe000) || code > 0x10ffff) code = replacement;
    if (code < 0x80) {
        to += static_cast<char>(code);
    } else if (code < 0x800) {
        to += static_cast<char>(0xc0 | code >> 6);
        tail(0);
    } else if (code < 0x10000) {
        // 0x20ac becomes e2 82 ac.
        to += static_cast<char>(0xe0 | code >> 12);
        tail(6);
        tail(0);
    } else {
        to += static_cast<char>(0xf0 | code >> 18);
        tail(12);
        tail(6);
        tail(0);
    }
}

size_t Utf8::units(std::string_view text) {
    size_t count = 0;
    while (!text.empty()) count += next(text) >= 0x10000 ? 2 : 1;
    return count;
}

std::string_view Utf8::firstUnits(std::string_view text, size_t count) {
    std::string_view rest = text;
    while (!rest.empty()) {
        // Read on a copy, so a character that needs two units stays out whole when one is left.
        std::string_view after = rest;
        size_t needed = next(after) >= 0x10000 ? 2 : 1;
        if (needed > count) break;
        count -= needed;
        rest = after;
    }
    return text.substr(0, text.size() - rest.size());
}

std::u16string Utf8::toUtf16(std::string_view text) {
    std::u16string units;
    // Enough for all, as no character has more units than bytes.
    units.reserve(text.size());
    while (!text.empty()) {
        char32_t code = next(text);
        if (code >= 0x10000) {
            // 0xd7c0 is 0xd800 less the 0x40 that 0x10000 >> 10 brings along: 0x1f600 becomes d83d
            // de00.
            units += static_cast<char16_t>(0xd7c0 + (code >> 10));
            code = 0xdc00 | (code & 0x3ff);
        }
        units += static_cast<char16_t>(code);
    }
    return units;
}

std::string Utf8::fromUtf16(std::u16string_view text) {
    std::string bytes;
    bytes.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        char32_t code = text[i];
        bool pair =
            code >= 0xd800 && code < 0xdc00 && i + 1 < text.size() && text[i + 1] >= 0xdc00 && text[i + 1] < 0xe000;
        if (pair) code = ((code - 0xd7c0) << 10) + (text[++i] - 0xdc00u);
        append(bytes, code);
    }
    return bytes;
}

#include "base/geometry/colour.hpp"

#include <cstdio>

namespace {

struct Named {
    std::string_view name;
    uint32_t rgb;
};
constexpr Named names[] = {
    {"aqua", 0x00ffff},   {"black", 0x000000},     {"blue", 0x0000ff},    {"brown", 0xa52a2a},   {"cyan", 0x00ffff},
    {"gold", 0xffd700},   {"darkblue", 0x00008b},  {"fuchsia", 0xff00ff}, {"gray", 0x808080},    {"grey", 0x808080},
    {"green", 0x008000},  {"lightblue", 0xadd8e6}, {"lime", 0x00ff00},    {"magenta", 0xff00ff}, {"maroon", 0x800000},
    {"navy", 0x000080},   {"olive", 0x808000},     {"orange", 0xffa500},  {"pink", 0xffc0cb},    {"purple", 0x800080},
    {"red", 0xff0000},    {"silver", 0xc0c0c0},    {"teal", 0x008080},    {"violet", 0xee82ee},  {"white", 0xffffff},
    {"yellow", 0xffff00},
};

char lower(char c) {
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c;
}

int digit(char c) {
    c = lower(c);
    return c >= '0' && c <= '9' ? c - '0' : c >= 'a' && c <= 'f' ? c - 'a' + 10 : -1;
}

std::optional<Colour> parseHex(std::string_view digits) {
    bool brief = digits.size() == 3 || digits.size() == 4;
    if (!brief && digits.size() != 6 && digits.size() != 8) return std::nullopt;
    for (char c : digits)
        if (digit(c) < 0) return std::nullopt;

    float parts[4] = {0, 0, 0, 1};
    for (size_t i = 0; i < digits.size() / (brief ? 1 : 2); ++i) {
        int byte = brief ? digit(digits[i]) * 17 : digit(digits[2 * i]) * 16 + digit(digits[2 * i + 1]);
        parts[i] = static_cast<float>(byte) / 255;
    }
    return Colour{parts[0], parts[1], parts[2], parts[3]};
}

}  // namespace

std::optional<Colour> Colour::parse(std::string_view text) {
    if (text.starts_with('#')) return parseHex(text.substr(1));

    std::string name(text);
    for (char& c : name) c = lower(c);
    for (const Named& known : names)
        if (known.name == name) return hex(known.rgb);
    return std::nullopt;
}

std::string Colour::html() const {
    uint32_t bytes = packed();
    char text[10];
    int length = std::snprintf(text, sizeof text, "#%02X%02X%02X", bytes & 255, bytes >> 8 & 255, bytes >> 16 & 255);
    if (bytes >> 24 != 255) std::snprintf(text + length, 3, "%02X", bytes >> 24);
    return text;
}

#include "base/codec/percent.hpp"

#include <algorithm>

#include "base/codec/bytes.hpp"

namespace {

bool isPlain(char c) {
    return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') ||
           std::string_view("-._~").find(c) != std::string_view::npos;
}

std::string encoded(std::string_view text, bool form) {
    constexpr char digits[] = "0123456789ABCDEF";
    std::string result;
    result.reserve(text.size() + text.size() / 4);
    for (char c : text) {
        if (isPlain(c)) {
            result += c;
        } else if (form && c == ' ') {
            result += '+';
        } else {
            auto byte = static_cast<unsigned char>(c);
            result += {'%', digits[byte >> 4], digits[byte & 15]};
        }
    }
    return result;
}

}  // namespace

std::string Percent::encode(std::string_view text) {
    return encoded(text, false);
}
std::string Percent::encodeForm(std::string_view text) {
    return encoded(text, true);
}

std::string Percent::decode(std::string_view text) {
    std::string result;
    result.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        auto byte = text[i] == '%' && i + 2 < text.size() ? Bytes::fromHex(text.substr(i + 1, 2)) : std::nullopt;
        result += byte ? byte->front() : text[i];
        if (byte) i += 2;
    }
    return result;
}

std::string Percent::decodeForm(std::string_view text) {
    std::string spaced(text);
    std::replace(spaced.begin(), spaced.end(), '+', ' ');
    return decode(spaced);
}

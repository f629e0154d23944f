#include "base/text/elements.hpp"

#include "base/text/characters.hpp"
#include "base/text/utf8.hpp"

namespace {

constexpr char32_t joiner = 0x200d;

bool isFlagHalf(char32_t code) {
    return code >= 0x1f1e6 && code <= 0x1f1ff;
}

// The blocks whose pictures a joiner may tie together.
bool isPicture(char32_t code) {
    return code >= 0x1f000 || (code >= 0x2190 && code < 0x2c00) || code == 0x203c || code == 0x2049;
}

}  // namespace

std::string_view Elements::next(std::string_view& text) {
    std::string_view rest = text;
    char32_t start = Utf8::next(rest);
    char32_t last = start;
    bool halfFlag = isFlagHalf(start);
    while (!rest.empty() && last != '\n') {
        std::string_view after = rest;
        char32_t code = Utf8::next(after);
        bool tied = last == joiner && isPicture(start) && isPicture(code);
        bool goesOn = last == '\r' ? code == '\n' : Characters::joins(code) || tied || (halfFlag && isFlagHalf(code));
        if (!goesOn) break;
        halfFlag = false;
        last = code;
        rest = after;
    }
    std::string_view element = text.substr(0, text.size() - rest.size());
    text = rest;
    return element;
}

size_t Elements::count(std::string_view text) {
    size_t count = 0;
    for (; !text.empty(); ++count) next(text);
    return count;
}

std::string_view Elements::first(std::string_view text, size_t count) {
    std::string_view rest = text;
    for (; count > 0 && !rest.empty(); --count) next(rest);
    return text.substr(0, text.size() - rest.size());
}

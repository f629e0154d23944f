#include "base/text/characters.hpp"

#include <algorithm>
#include <iterator>

#include "base/text/unicode_tables.hpp"
#include "base/text/utf8.hpp"

namespace {

template <class Table>
auto* findRange(const Table& table, char32_t code) {
    auto* found = std::lower_bound(std::begin(table), std::end(table), code,
                                   [](auto& range, char32_t wanted) { return range.last < wanted; });
    return found != std::end(table) && found->first <= code ? found : nullptr;
}

template <class Change>
std::string changed(std::string_view text, Change change) {
    std::string result;
    result.reserve(text.size());
    while (!text.empty()) Utf8::append(result, change(Utf8::next(text)));
    return result;
}

}  // namespace

bool Characters::isBlank(char32_t code) {
    return code == ' ' || (code >= '\t' && code <= '\r') || code == 0x85 || code == 0xa0 || code == 0x1680 ||
           (code >= 0x2000 && code <= 0x200a) || code == 0x2028 || code == 0x2029 || code == 0x202f || code == 0x205f ||
           code == 0x3000;
}
bool Characters::isDigit(char32_t code) {
    return code >= '0' && code <= '9';
}
bool Characters::isLetter(char32_t code) {
    return findRange(unicode::letters, code);
}
bool Characters::isPunctuation(char32_t code) {
    return findRange(unicode::punctuation, code);
}
bool Characters::isUpper(char32_t code) {
    return lower(code) != code;
}
bool Characters::joins(char32_t code) {
    return code >= 0x300 && findRange(unicode::joining, code);
}

char32_t Characters::lower(char32_t code) {
    if (code < 0x80) return code >= 'A' && code <= 'Z' ? code + 32 : code;
    auto* run = findRange(unicode::capitals, code);
    if (!run || (code - run->first) % run->step != 0) return code;
    return code + static_cast<char32_t>(run->toLower);
}

char32_t Characters::upper(char32_t code) {
    if (code < 0x80) return code >= 'a' && code <= 'z' ? code - 32 : code;
    if (code == U'ß') return code;
    for (const unicode::Case& run : unicode::capitals) {
        char32_t capital = code - static_cast<char32_t>(run.toLower);
        if (capital >= run.first && capital <= run.last && (capital - run.first) % run.step == 0) return capital;
    }
    return code;
}

std::string Characters::lower(std::string_view text) {
    return changed(text, [](char32_t code) { return lower(code); });
}
std::string Characters::upper(std::string_view text) {
    return changed(text, [](char32_t code) { return upper(code); });
}

char32_t Characters::withoutAccent(char32_t code) {
    // U+00C0 to U+017F in order; "*" is its own.
    constexpr std::string_view plain =
        "AAAAAAACEEEEIIIIDNOOOOO*OUUUUYTsaaaaaaaceeeeiiiidnooooo*ouuuuyty"
        "AaAaAaCcCcCcCcDdDdEeEeEeEeEeGgGgGgGgHhHhIiIiIiIiIiIiJjKkkLlLlLlL"
        "lLlNnNnNnnNnOoOoOoOoRrRrRrSsSsSsSsTtTtTtUuUuUuUuUuUuWwYyYZzZzZzs";
    static_assert(plain.size() == 0x180 - 0xc0);
    if (code < 0xc0 || code >= 0x180 || plain[code - 0xc0] == '*') return code;
    return static_cast<char32_t>(plain[code - 0xc0]);
}

#include "common/rules/typed_words.hpp"

#include <algorithm>

#include "base/text/characters.hpp"
#include "base/text/elements.hpp"
#include "base/text/utf8.hpp"
#include "engine/text/line_break.hpp"

namespace {
// A family is one letter of 25 bytes, but nobody writes in families only.
size_t mostBytes(size_t letters) {
    return 100 + 7 * letters;
}

bool isControl(char c) {
    return static_cast<unsigned char>(c) < ' ' && c != '\n';
}
}  // namespace

bool TypedWords::fit(std::string_view text, size_t longest) {
    return text.size() <= mostBytes(longest) && Utf8::valid(text) && std::ranges::none_of(text, isControl) &&
           Elements::count(text) <= longest;
}

bool TypedWords::blank(std::string_view text) {
    constexpr char32_t emptyBraille = 0x2800;
    while (!text.empty())
        if (char32_t code = Utf8::next(text);
            !Characters::isBlank(code) && !LineBreak::invisible(code) && code != emptyBraille)
            return false;
    return true;
}

std::string_view TypedWords::start(std::string_view text, size_t longest) {
    text = text.substr(0, mostBytes(longest));
    text = text.substr(0, Utf8::validSize(text));
    text = text.substr(0, static_cast<size_t>(std::ranges::find_if(text, isControl) - text.begin()));
    return Elements::first(text, longest);
}

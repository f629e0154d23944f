/*
 * Trims and cuts texts into views, and copies only when replace() joins the pieces again. Both
 * ways of splitting share cut() and differ in how they find the next separator and how long it is.
 */
#include "base/text/strings.hpp"

#include "base/text/characters.hpp"
#include "base/text/utf8.hpp"

namespace {

constexpr auto none = std::string_view::npos;

// find gets what is left of the text and gives a position in it, or none. The rest is added at the
// end, so "a," gives "a" and "".
template <class Find>
std::vector<std::string_view> cut(std::string_view text, size_t separatorSize, Find find) {
    std::vector<std::string_view> parts;
    for (size_t at = find(text); at != none; at = find(text)) {
        parts.push_back(text.substr(0, at));
        text.remove_prefix(at + separatorSize);
    }
    parts.push_back(text);
    return parts;
}

}  // namespace

std::string_view Strings::trim(std::string_view text) {
    // end is behind the last character that is not blank; start moves only until the first such
    // one. For "  a b " they are 5 and 2.
    size_t start = 0, end = 0;
    for (std::string_view rest = text; !rest.empty();) {
        bool blank = Characters::isBlank(Utf8::next(rest));
        size_t read = text.size() - rest.size();
        if (!blank)
            end = read;
        else if (end == 0)
            start = read;
    }
    return end == 0 ? std::string_view() : text.substr(start, end - start);
}

std::string_view Strings::trim(std::string_view text, std::string_view characters) {
    size_t start = text.find_first_not_of(characters);
    return start == none ? std::string_view() : text.substr(start, text.find_last_not_of(characters) + 1 - start);
}

std::vector<std::string_view> Strings::split(std::string_view text, std::string_view separator) {
    // An empty separator would be found at 0 again and again, and cut() would not end. So
    // replace() leaves the text alone when what is empty.
    if (separator.empty()) return {text};
    return cut(text, separator.size(), [&](std::string_view rest) { return rest.find(separator); });
}

std::vector<std::string_view> Strings::splitAtAny(std::string_view text, std::string_view characters) {
    return cut(text, 1, [&](std::string_view rest) { return rest.find_first_of(characters); });
}

std::string Strings::replace(std::string_view text, std::string_view what, std::string_view by) {
    return join(split(text, what), by);
}

/*
 * Checks, compares and rewrites short texts. Most of it walks the text by whole characters, with
 * Utf8::next taking one off the front of the view each time, so that letters of several bytes are
 * not torn. The name converters build on one another: camel case is Pascal case with its first
 * letter made small. Nothing here throws for odd input; it yields false, an empty result or the
 * first candidate instead.
 */
#include "common/base/texts.hpp"

#include <algorithm>

#include "base/text/characters.hpp"
#include "base/text/compare.hpp"
#include "base/text/strings.hpp"
#include "base/text/utf8.hpp"
#include "base/value/convert.hpp"

bool Helpers::IsStringClean(std::string_view text) {
    return !text.empty() && text != "[]" && text != "0";
}

std::string Helpers::insertEmojiAtIndex(std::string_view text, std::string_view insert, int32_t index) {
    // A negative index counts as 0. The length of this piece in bytes is where the rest of the
    // text begins, whatever the index counted in elements.
    std::string_view before = Elements::first(text, static_cast<size_t>(std::max(index, 0)));
    return std::string(before) + std::string(insert) + std::string(text.substr(before.size()));
}

bool Helpers::isEmailValid(std::string_view email) {
    for (std::string_view rest = email; !rest.empty();)
        if (Characters::isBlank(Utf8::next(rest))) return false;
    size_t at = email.find('@');
    if (at == 0 || at == std::string_view::npos || email.find('@', at + 1) != std::string_view::npos) return false;
    std::string_view host = email.substr(at + 1);
    // The dot is sought from the second character, so ".com" fails, and it must not be the last:
    // in "b.c" it is at 1, below 2. Without a dot the search gives npos, which is below nothing,
    // not even the wrapped size of an empty host.
    return host.find('.', 1) < host.size() - 1;
}

size_t Helpers::FindClosestMatchStringIndex(std::string_view text, std::span<const Text> candidates) {
    size_t closest = 0, least = SIZE_MAX;
    for (size_t i = 0; i < candidates.size(); ++i) {
        if (Utf8::units(candidates[i]) < Utf8::units(text)) continue;
        size_t distance = Compare::distance(text, candidates[i]);
        // On a tie the earlier candidate stays. When all are shorter than the text, the index
        // remains 0, and FindClosestMatchString returns the first one.
        if (distance >= least) continue;
        closest = i;
        least = distance;
    }
    return closest;
}
Text Helpers::FindClosestMatchString(std::string_view text, std::span<const Text> candidates) {
    return candidates.empty() ? Text() : candidates[FindClosestMatchStringIndex(text, candidates)];
}

namespace {
std::string withFirst(std::string_view text, char32_t (*change)(char32_t)) {
    if (text.empty()) return {};
    std::string changed;
    // Utf8::next also moves the view on, so the line below adds only what follows the first
    // character.
    Utf8::append(changed, change(Utf8::next(text)));
    return changed += text;
}
}  // namespace

// An underscore goes before the first capital of a run. A capital at the very start counts as a small letter.
std::string StringExtensions::CamelToSnake(std::string_view text) {
    std::string snake;
    bool afterCapital = false;
    for (bool first = true; !text.empty(); first = false) {
        char32_t code = Utf8::next(text);
        // "MyName" becomes "my_name". A run of capitals gets one underscore, so "parseHTMLText"
        // becomes "parse_htmltext". As the very first capital does not count for the run, "ABc"
        // becomes "a_bc".
        bool capital = Characters::isUpper(code) && !first;
        if (capital && !afterCapital) snake += '_';
        Utf8::append(snake, Characters::lower(code));
        afterCapital = capital;
    }
    return snake;
}

std::string StringExtensions::HumanToSnake(std::string_view text) {
    // Only spaces part words here: "Hello bigWorld" gives "hello_bigworld".
    return Characters::lower(Strings::replace(text, " ", "_"));
}
std::string StringExtensions::HumanToPascal(std::string_view text) {
    std::string pascal;
    // The rest of each word keeps its case: "hello bIG" gives "HelloBIG".
    for (std::string_view word : Strings::split(text, " ")) pascal += ToUpperFirstLetter(word);
    return pascal;
}
std::string StringExtensions::HumanToCamel(std::string_view text) {
    return ToLowerFirstLetter(HumanToPascal(text));
}
std::string StringExtensions::ToUpperFirstLetter(std::string_view text) {
    return withFirst(text, Characters::upper);
}
std::string StringExtensions::ToLowerFirstLetter(std::string_view text) {
    return withFirst(text, Characters::lower);
}

std::vector<int32_t> StringExtensions::ToIntArray(std::string_view text, std::string_view delimiters) {
    std::vector<int32_t> numbers;
    // "1,,x;3" with the delimiters ",;" gives 1 and 3. Empty pieces are refused by a test of their
    // own, whatever the conversion makes of them.
    for (std::string_view piece : Strings::splitAtAny(text, delimiters))
        if (std::optional<int32_t> number = Convert::integer32(Value(piece)); number && !piece.empty())
            numbers.push_back(*number);
    return numbers;
}

std::string StringExtensions::StripPunctuation(std::string_view text, Blanks blanks) {
    std::string stripped;
    while (!text.empty()) {
        char32_t code = Utf8::next(text);
        // Strip takes out the plain space only; tabs and other blanks stay. "Hi, Bob!" becomes "Hi
        // Bob", or "HiBob" with Strip.
        if (Characters::isPunctuation(code) || (code == ' ' && blanks == Blanks::Strip)) continue;
        Utf8::append(stripped, code);
    }
    return stripped;
}

#include "common/rules/word_filter.hpp"

#include <set>

#include "base/text/characters.hpp"
#include "base/text/utf8.hpp"
#include "common/base/texts.hpp"

namespace {
std::string escaped(std::string_view word) {
    std::string made;
    for (char c : word) {
        if (std::string_view("\\*+?|{}[]()^$.").find(c) != std::string_view::npos) made += '\\';
        made += c;
    }
    return made;
}
}  // namespace

WordFilter::WordFilter(const List& words) {
    std::map<char32_t, std::string> expressions;
    for (const Value& entry : words) {
        std::string_view word = entry.text(), rest = word;
        if (word.empty()) continue;
        std::string& all = expressions[Characters::lower(Utf8::next(rest))];
        all += (all.empty() ? "(" : "|(") + (Pattern(word).valid() ? std::string(word) : escaped(word)) + ")";
    }
    for (auto& [letter, expression] : expressions)
        _byFirstLetter.emplace(letter, Pattern(expression, Pattern::Case::Ignored));
}

// All words of a letter are looked for from its first place on: what stands further back is found from there.
bool WordFilter::finds(std::string_view text) const {
    std::string bare = Characters::lower(StringExtensions::StripPunctuation(text, StringExtensions::Blanks::Strip));
    std::set<char32_t> tried;
    for (std::string_view rest = bare; !rest.empty();) {
        std::string_view here = rest;
        char32_t letter = Utf8::next(rest);
        auto words = _byFirstLetter.find(letter);
        if (words != _byFirstLetter.end() && tried.insert(letter).second && words->second.in(here)) return true;
    }
    return false;
}

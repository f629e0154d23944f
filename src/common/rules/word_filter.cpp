#include "common/rules/word_filter.hpp"

#include <algorithm>
#include <set>

#include "base/text/characters.hpp"
#include "base/text/utf8.hpp"
#include "engine/text/line_break.hpp"

namespace {
std::string escaped(std::string_view word) {
    std::string made;
    for (char c : word) {
        if (std::string_view("\\*+?|{}[]()^$.").find(c) != std::string_view::npos) made += '\\';
        made += c;
    }
    return made;
}

// A text without blanks and punctuation, which still knows where its words began.
struct BareText {
    explicit BareText(std::string_view text) {
        bool within = false;
        while (!text.empty()) {
            char32_t code = Utf8::next(text);
            bool blank = code == ' ' || code == '\n';
            if (!blank && LineBreak::invisible(code)) continue;
            bool between = blank || Characters::isPunctuation(code);
            if (!between && !within) starts.push_back(letters.size());
            if (!between) Utf8::append(letters, Characters::lower(code));
            within = !between;
        }
    }
    // It begins with a word, or stands within one.
    bool meant(std::string_view part) const {
        auto from = static_cast<size_t>(part.data() - letters.data());
        auto next = std::ranges::upper_bound(starts, from);
        return *std::prev(next) == from || next == starts.end() || *next >= from + part.size();
    }

    std::string letters;
    std::vector<size_t> starts;
};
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
    const BareText bare(text);
    std::set<char32_t> tried;
    for (std::string_view rest = bare.letters; !rest.empty();) {
        std::string_view here = rest;
        char32_t letter = Utf8::next(rest);
        auto words = _byFirstLetter.find(letter);
        if (words == _byFirstLetter.end() || !tried.insert(letter).second) continue;
        while (auto found = words->second.find(here)) {
            if (bare.meant(*found)) return true;
            here.remove_prefix(static_cast<size_t>(found->data() - here.data()));
            Utf8::next(here);
        }
    }
    return false;
}

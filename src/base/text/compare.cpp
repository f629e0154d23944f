#include "base/text/compare.hpp"

#include <algorithm>
#include <numeric>
#include <string>
#include <utility>
#include <vector>

#include "base/text/characters.hpp"
#include "base/text/utf8.hpp"

namespace {

// The place of a character when neither accents nor case count.
uint32_t rank(char32_t code) {
    constexpr std::string_view signs = "\t\n\v\f\r _-,;:!?.'\"()[]{}@*/\\&#%`^+<=>|~$";
    constexpr uint32_t digits = 0x200000, letters = 0x400000;
    if (code < 0x80) {
        size_t sign = signs.find(static_cast<char>(code));
        if (sign != std::string_view::npos) return static_cast<uint32_t>(sign + 1);
    }
    if (Characters::isDigit(code)) return digits + code;
    if (!Characters::isLetter(code)) return 0x100 + code;
    return letters + Characters::lower(Characters::withoutAccent(code));
}

// Accents that stand alone count for nothing here.
uint32_t nextRank(std::string_view& text) {
    while (!text.empty()) {
        char32_t code = Utf8::next(text);
        if (!Characters::joins(code)) return rank(code);
    }
    return 0;
}

int sign(uint32_t a, uint32_t b) {
    return a < b ? -1 : a > b ? 1 : 0;
}

template <class Weight>
int firstDifference(std::string_view a, std::string_view b, Weight weight) {
    while (!a.empty() && !b.empty())
        if (int found = sign(weight(Utf8::next(a)), weight(Utf8::next(b)))) return found;
    return a.empty() ? b.empty() ? 0 : -1 : 1;
}

}  // namespace

int Compare::order(std::string_view a, std::string_view b) {
    for (std::string_view restA = a, restB = b; !restA.empty() || !restB.empty();) {
        uint32_t rankA = nextRank(restA), rankB = nextRank(restB);
        if (int found = sign(rankA, rankB)) return found;
    }
    if (int found = firstDifference(a, b, [](char32_t code) { return Characters::lower(code); })) return found;
    return firstDifference(a, b, [](char32_t code) { return Characters::isUpper(code); });
}

size_t Compare::distance(std::string_view a, std::string_view b) {
    std::u16string from = Utf8::toUtf16(a), to = Utf8::toUtf16(b);
    std::vector<size_t> costs(to.size() + 1);  // from what was read of `from` to each start of `to`
    std::iota(costs.begin(), costs.end(), size_t{0});
    for (size_t i = 0; i < from.size(); ++i) {
        size_t diagonal = std::exchange(costs[0], i + 1);
        for (size_t j = 0; j < to.size(); ++j) {
            size_t replaced = diagonal + (from[i] != to[j]);
            diagonal = costs[j + 1];
            costs[j + 1] = std::min({replaced, diagonal + 1, costs[j] + 1});
        }
    }
    return costs.back();
}

bool Compare::sameWithoutCase(std::string_view a, std::string_view b) {
    return firstDifference(a, b, [](char32_t code) { return Characters::lower(code); }) == 0;
}

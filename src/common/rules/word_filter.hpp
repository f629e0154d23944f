#pragma once

#include <map>

#include "base/text/pattern.hpp"
#include "base/value/value.hpp"

// Finds words that nobody should have to read in what players type. Blanks, punctuation and what nobody sees don't hide
// a word. What only comes about where one word ends and the next begins, as in "push it", is none. The game and its
// server use the same list, the setting "profanity_list".
class WordFilter {
public:
    WordFilter() = default;
    // An entry may be a regular expression; one that cannot be read is taken as it stands.
    explicit WordFilter(const List& words);

    bool finds(std::string_view text) const;

private:
    std::map<char32_t, Pattern> _byFirstLetter;
};

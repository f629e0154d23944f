#pragma once

#include <map>

#include "base/text/pattern.hpp"
#include "base/value/value.hpp"

// Finds words that nobody should have to read in what players type. Blanks and punctuation don't hide a word, and it
// also counts where it stands across two others: "push it" holds more than one meant to say. So its list has to be
// chosen with care. The game and its server use the same one, the setting "profanity_list".
class WordFilter {
public:
    WordFilter() = default;
    // An entry may be a regular expression; one that cannot be read is taken as it stands.
    explicit WordFilter(const List& words);

    bool finds(std::string_view text) const;

private:
    std::map<char32_t, Pattern> _byFirstLetter;
};

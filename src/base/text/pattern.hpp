#pragma once

#include <optional>
#include <string_view>
#include <vector>

// A regular expression that tables bring, such as a list of words to keep out: letters, ., [a-z], \w \d \s \b and their
// opposites, groups, |, ^, $ and *, +, ?, {2,5}, also lazy ones. It goes through a text once, however it is written, so
// nobody can hold the game up with one. It knows no references back and no looking ahead.
class Pattern {
public:
    enum class Case : uint8_t { Exact, Ignored };

    explicit Pattern(std::string_view expression, Case letters = Case::Exact);
    // False when it is none that can be read; it is found nowhere then.
    bool valid() const { return !_steps.empty(); }

    // The first place where it fits, as long as it wants to be: a part of the text.
    std::optional<std::string_view> find(std::string_view text) const;
    bool in(std::string_view text) const { return find(text).has_value(); }

private:
    friend class PatternReader;
    struct Range {
        char32_t from, to;
    };
    struct Step {
        enum Kind : uint8_t { One, Any, Split, Start, End, Edge, NoEdge, Found } kind;
        bool opposite = false;           // One: none of these
        int next = 0, other = 0;         // Split tries the first way first
        std::vector<Range> ranges = {};  // One
    };
    bool fits(const Step& step, char32_t code) const;

    std::vector<Step> _steps;
    int _first = 0;
    Case _case;
};

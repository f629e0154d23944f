#pragma once

#include <cstddef>
#include <string_view>

// How texts stand to each other.
namespace Compare {
// The order in which people expect names, the same on every device: signs, then digits, then letters; accents and then
// capitals decide only between texts that are equal without them. "_" comes before all letters and digits. Below 0 when
// `a` comes first.
int order(std::string_view a, std::string_view b);

// For sorting.
struct Less {
    bool operator()(std::string_view a, std::string_view b) const { return order(a, b) < 0; }
};

// The fewest insertions, removals and replacements of UTF-16 units that make one of the other.
size_t distance(std::string_view a, std::string_view b);

bool sameWithoutCase(std::string_view a, std::string_view b);
}  // namespace Compare

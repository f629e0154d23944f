#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/life/guard.hpp"
#include "base/time/random.hpp"

// Picks and parts by chance, on top of the game's one source of it.
namespace Helpers {
inline int32_t Random(int32_t minInclusive, int32_t maxExclusive) {
    return static_cast<int32_t>(::Random::current().integer(minInclusive, maxExclusive));
}
template <class List>
void Shuffle(List& list) {
    ::Random::current().shuffle(list);
}
template <class List>
int32_t RandomIndex(const List& list) {
    return Random(0, static_cast<int32_t>(std::size(list)));
}
// Throws GameError when the list is empty.
template <class List>
auto& RandomElement(List& list) {
    if (std::size(list) == 0) throw GameError("Cannot select a random element from an empty list.");
    return list[static_cast<size_t>(RandomIndex(list))];
}

// Different numbers from a range whose end is outside of it; all of them when it has no more.
std::vector<int32_t> RandomUniqueNumbers(int32_t minInclusive, int32_t maxExclusive, int32_t count);

std::string RandomString(int32_t length);            // letters and digits
std::string GetRandomLetter(std::string_view text);  // one of a to z that the text lacks, or ""

// Parts that add up to the value, in any order: each group gets `softMin` as long as there is enough, and then whatever
// chance gives it.
std::vector<int32_t> distibuteValue(int32_t value, int32_t groups, int32_t softMin);
}  // namespace Helpers

/*
 * Draws numbers, letters and shares from the game's common source of chance. The functions keep no
 * state of their own and lean on the header's Random, Shuffle and RandomElement.
 */
#include "common/base/chance.hpp"

#include <algorithm>
#include <numeric>

std::vector<int32_t> Helpers::RandomUniqueNumbers(int32_t minInclusive, int32_t maxExclusive, int32_t count) {
    // Lists the whole range before cutting it, so the cost follows the range and not the count. A
    // reversed range or a negative count gives an empty list.
    std::vector<int32_t> numbers(static_cast<size_t>(std::max(0, maxExclusive - minInclusive)));
    std::iota(numbers.begin(), numbers.end(), minInclusive);
    Shuffle(numbers);
    numbers.resize(std::min(numbers.size(), static_cast<size_t>(std::max(0, count))));
    return numbers;
}

std::string Helpers::RandomString(int32_t length) {
    static constexpr std::string_view characters = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";
    std::string text;
    for (int32_t i = 0; i < length; ++i) text += RandomElement(characters);
    return text;
}

std::string Helpers::GetRandomLetter(std::string_view text) {
    std::string letters;
    // Capitals do not count as their small letters: for "Cab" a "c" may still come back.
    for (char letter = 'a'; letter <= 'z'; ++letter)
        if (text.find(letter) == std::string_view::npos) letters += letter;
    return letters.empty() ? "" : std::string(1, RandomElement(letters));
}

std::vector<int32_t> Helpers::distibuteValue(int32_t value, int32_t groups, int32_t softMin) {
    std::vector<int32_t> amounts;
    int32_t rest = std::max(value, 0);
    auto most = static_cast<size_t>(std::max(groups, 1));
    while (softMin > 0 && rest > 0 && amounts.size() < most) {
        amounts.push_back(std::min(softMin, rest));
        rest -= amounts.back();
    }
    if (rest > 0) {
        // Runs only if something is left after the minimums. 10 in 3 groups with minimum 2 starts
        // as 2, 2, 2 with 4 left; draws of 3 and 0 make it 5, 2, 3. But 3 in 5 groups with minimum
        // 2 returns just two parts, 2 and 1.
        amounts.resize(most);
        for (size_t i = 0; i + 1 < most; ++i) {
            int32_t more = Random(0, rest);
            amounts[i] += more;
            rest -= more;
        }
        amounts.back() += rest;
    }
    // Earlier groups draw from a larger rest, so without this the order would show who was
    // favoured.
    Shuffle(amounts);
    return amounts;
}

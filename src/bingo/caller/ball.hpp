#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// The measures of 75-ball bingo.
namespace bingo {
inline constexpr std::string_view letters = "BINGO";
inline constexpr int side = 5;  // columns of a card, and rows
inline constexpr int middle = 2;
inline constexpr int numbersPerColumn = 15;
inline constexpr int totalBalls = side * numbersPerColumn;
inline constexpr int mostCards = 4;

// -1 for a letter that no column has.
constexpr int columnOf(char letter) {
    size_t at = letters.find(letter);
    return at == letters.npos ? -1 : static_cast<int>(at);
}
}  // namespace bingo

// One ball: "B5".
struct CalledBall {
    CalledBall(char letter, int32_t number) : letter(letter), column(bingo::columnOf(letter)), number(number) {}
    CalledBall(int32_t column, int32_t number)
        : letter(bingo::letters[static_cast<size_t>(column)]), column(column), number(number) {}
    // For a number from 1 to 75.
    static CalledBall of(int32_t number) { return {(number - 1) / bingo::numbersPerColumn, number}; }

    std::string toString() const { return letter + std::to_string(number); }
    bool operator==(const CalledBall&) const = default;

    char letter;
    int32_t column, number;
};

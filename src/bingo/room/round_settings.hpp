#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "base/value/value.hpp"

class TypeRow;

// The settings that the round knows by their id, and how it reads lists from them and from its tables. What is missing
// or unfit is logged, and the round goes on with a value that can be played.
namespace bingo {
namespace setting {
inline constexpr int32_t repeatBonusCurve = 9, bonusCellPoints = 12, badDaubPoints = 17, bingoPointsRange = 27;
inline constexpr int32_t opponentsMissPercent = 18, opponentsClaimDelay = 21, opponentsOverTheDay = 24;
inline constexpr int32_t cardsPerBingo = 42;
inline constexpr int32_t clubBallsWithoutClub = 125, firstGamesEasy = 494;
inline constexpr int32_t gradedOpponents = 601;
}  // namespace setting

bool switchedOn(int32_t settingId);  // it is 1
int32_t mostBingosOnACard();
bool bonusBingos();  // every instant win counts, not one for each card

// The numbers between the separators of a setting's text, if there are at least so many.
std::optional<std::vector<double>> settingParts(int32_t settingId, std::string_view separator, size_t least);

std::vector<int32_t> numbersOf(const Value& list);                            // empty for anything else
std::vector<int32_t> numbersOf(const TypeRow& row, std::string_view column);  // empty without the column
// From a list [low, high], both included.
int32_t drawFromRange(const std::vector<int32_t>& range, std::string_view whose);
}  // namespace bingo

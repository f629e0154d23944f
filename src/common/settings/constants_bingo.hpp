#pragma once

#include <cstdint>
#include <string_view>

// What the round of bingo knows by its id: power-ups, and the prizes that lie on cells.

namespace Constants::PowerUps {
inline constexpr int32_t FreeDaubId = 1;
inline constexpr int32_t ChestId = 2;
inline constexpr int32_t DoubleDaubId = 3;
inline constexpr int32_t DoublePointsId = 4;
inline constexpr int32_t MinigameId = 5;
inline constexpr int32_t DoublePayoutId = 6;
inline constexpr int32_t InstantWinId = 7;
inline constexpr std::string_view PowerUpCostFlag = "cost_buy_in_game_ml";
}  // namespace Constants::PowerUps

namespace Constants::PowerUpRarities {
inline constexpr int32_t CommonId = 1;
inline constexpr int32_t RareId = 2;
inline constexpr int32_t EpicId = 3;
}  // namespace Constants::PowerUpRarities

namespace Constants::CellPrizes {
inline constexpr int32_t ChestId = 1;
inline constexpr int32_t DoublePointsId = 2;
inline constexpr int32_t MiniGameId = 3;
inline constexpr int32_t DoublePayoutId = 4;
inline constexpr int32_t InstantWinId = 5;
inline constexpr int32_t BonusPointsId = 6;
inline constexpr int32_t ClubBallId = 7;
inline constexpr int32_t PuzzlePieceId = 9;
inline constexpr int32_t SingleDaubId = 10;
inline constexpr int32_t DoubleDaubId = 11;
inline constexpr int32_t CardItemId = 12;
inline constexpr int32_t RiggedItemId = 13;
inline constexpr int32_t WitchHatId = 15;
inline constexpr int32_t ChestWitchHat = 16;
inline constexpr int32_t BonusPointslWitch = 17;
inline constexpr int32_t ClubBallWitchHat = 18;
inline constexpr int32_t CollectionItemWitchHat = 19;
}  // namespace Constants::CellPrizes

namespace Constants::WitchHatItems {
inline constexpr int32_t CollectionItemId = 1;
inline constexpr int32_t ClubBallsId = 2;
inline constexpr int32_t BonusPointsId = 3;
inline constexpr int32_t ChestsId = 4;
}  // namespace Constants::WitchHatItems

namespace Constants::MiniGames {
inline constexpr int32_t ScratchGameId = 8;
}  // namespace Constants::MiniGames

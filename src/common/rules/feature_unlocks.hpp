#pragma once

#include <cstdint>

// Whether a part of the game is open to the player yet, by the table "feature_unlocks". What the server has opened for
// him stays open.
namespace Helpers {
bool IsFeatureUnlocked(int32_t id);
int32_t getFeatureLevelReq(int32_t id);  // 0 when it needs none
bool featureUnlockedByGamesPlayed(int32_t id);

// Developers see how a round is graded, unless it was made to fit them.
inline constexpr const char* PersonalDevGradeFlag = "dev_game_info";  // of their personal row
bool showDevGradedUIElements();
}  // namespace Helpers

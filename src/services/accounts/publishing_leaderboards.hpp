#pragma once

// The leaderboards of the device's own game network. The table "leaderboards" says which there are, each with a rule
// whose progress is the player's score.
namespace PublishingLeaderboards {
void Submit();  // once after each start
bool HasNativeLeaderboard();
void ShowNativeLeaderboard();
}  // namespace PublishingLeaderboards

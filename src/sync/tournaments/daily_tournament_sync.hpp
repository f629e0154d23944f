#pragma once

#include <cstdint>
#include <functional>

class ServerRequest;

// Where a player stands in the day's contest. Everybody who asks is answered.
namespace DailyTournamentSync {
// The reply; after a failure the last good one about the same user, or none. The user 0 is the player.
using Callback = std::function<void(const ServerRequest* reply)>;
void GetDailyTournamentInfo(int32_t userId, Callback callback);
inline void UpdateInfo(int32_t userId) {
    GetDailyTournamentInfo(userId, {});
}
}  // namespace DailyTournamentSync

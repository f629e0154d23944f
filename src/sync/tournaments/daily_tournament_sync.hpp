#pragma once

#include <cstdint>
#include <functional>

class ServerRequest;

// Where a player stands in the day's contest. One caller waits at a time: the last.
namespace DailyTournamentSync {
// The reply; after a failure the last good one, or none. The user 0 is the player.
using Callback = std::function<void(const ServerRequest* reply)>;
void GetDailyTournamentInfo(int32_t userId, Callback callback);
void UpdateInfo(int32_t userId);
}  // namespace DailyTournamentSync

#pragma once

#include <cstdint>

class ServerRequest;

// Which supplies the player has looked at. The server keeps that, and hears of many at once.
namespace CraftingItemSeenManager {
bool setSeen(int32_t id);                      // false when he had seen it before
void afterSeen(const ServerRequest& request);  // whatever it says, the next batch may go
}  // namespace CraftingItemSeenManager

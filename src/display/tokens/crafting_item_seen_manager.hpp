#pragma once

#include <cstdint>

// Which supplies the player has looked at. The server keeps that, and hears of many at once.
namespace CraftingItemSeenManager {
bool setSeen(int32_t id);  // false when he had seen it before
}  // namespace CraftingItemSeenManager

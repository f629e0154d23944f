#pragma once

#include "base/life/event.hpp"
#include "base/value/value.hpp"

// Fills the pools of a screen ahead of use, a few objects at a time: by the settings "pool_load_size" and
// "pool_load_delay", until so many have been made in one run of the game as "pool_max_size" says.
namespace Helpers {
// Path of a template → how many shall lie in its pool. Ends with the screen, without calling back.
void CreatePooledObjects(const Map& pooledObjects, Action callback = {});

int32_t& PooledObjectsCreated();
}  // namespace Helpers

#pragma once

#include <AL/alc.h>

#include <vector>

// Several fanfares at once may add up to more than a card can play: they are then turned down, not cut off.
namespace Limiter {
ALCcontext* makeContext(ALCdevice* device, std::vector<int> attributes);  // the attributes have no end mark; or none
}

#include "engine/sound/limiter.hpp"

extern "C" void soundLimit(ALCcontext* context);  // limiter.js

ALCcontext* Limiter::makeContext(ALCdevice* device, std::vector<int> attributes) {
    attributes.push_back(0);
    ALCcontext* context = alcCreateContext(device, attributes.data());
    if (context) soundLimit(context);
    return context;
}

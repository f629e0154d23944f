/*
 * Creates an OpenAL context, asking for the output limiter where the device offers it and ending
 * the list.
 */
#include "engine/sound/limiter.hpp"

#include <AL/alext.h>

ALCcontext* Limiter::makeContext(ALCdevice* device, std::vector<int> attributes) {
    if (alcIsExtensionPresent(device, "ALC_SOFT_output_limiter"))
        attributes.insert(attributes.end(), {ALC_OUTPUT_LIMITER_SOFT, ALC_TRUE});
    attributes.push_back(0);
    return alcCreateContext(device, attributes.data());
}

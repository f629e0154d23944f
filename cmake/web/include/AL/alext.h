#pragma once
#include <AL/alc.h>

// What the game uses of OpenAL's extensions, for a library that brings no such header. A browser has some of them.
typedef ALCdevice* (*LPALCLOOPBACKOPENDEVICESOFT)(const ALCchar*);
typedef void (*LPALCRENDERSAMPLESSOFT)(ALCdevice*, ALCvoid*, ALCsizei);
typedef void (*LPALCDEVICEPAUSESOFT)(ALCdevice*);
enum {
    ALC_CONNECTED = 0x313,
    AL_DIRECT_CHANNELS_SOFT = 0x1033,
    ALC_SHORT_SOFT = 0x1402,
    ALC_STEREO_SOFT = 0x1501,
    ALC_FORMAT_CHANNELS_SOFT = 0x1990,
    ALC_FORMAT_TYPE_SOFT = 0x1991,
    ALC_HRTF_SOFT = 0x1992
};

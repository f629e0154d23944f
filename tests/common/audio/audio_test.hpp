/*
 * Puts the players on one object, with sounds read from the content folder, and measures what
 * comes out of the mixer. The listener keeps the loudest sample in _peak. peak() clears that, lets
 * time pass and reads it back, so a check hears only what sounds during its own stretch.
 */
#pragma once

#include "common/audio/music_player.hpp"
#include "common/audio/sound_components.hpp"
#include "common/audio/sound_player.hpp"
#include "common/audio/voice_player.hpp"
#include "engine/files/desktop_folder.hpp"
#include "engine/files/files.hpp"
#include "engine/files/settings.hpp"
#include "tests/common/common_test.hpp"

// The three players with the game's own sounds, and somebody who listens.
class AudioTest : public CommonTest {
protected:
    AudioTest() {
        Files::useResources(std::make_unique<DesktopFolder>("content"));
        Sound::current().listen([this](const int16_t* stereo, size_t frames) {
            // A stereo frame holds two samples, hence 2 * frames. As an int, -32768 has a positive
            // counterpart, 32768.
            for (size_t i = 0; i < 2 * frames; ++i) _peak = std::max(_peak, std::abs(int{stereo[i]}));
        });
        Object& audio = Object::make("Audio");
        audio.add<MusicPlayer>();
        audio.add<SoundPlayer>();
        audio.add<VoicePlayer>();
        audio.add<InterfaceSounds>();
        frames();
    }
    // Whether anything is heard from now on.
    bool heard(double time = 0.2) { return peak(time) > 100; }
    int peak(double time) {
        _peak = 0;
        seconds(time);
        return _peak;
    }
    static float gain(const char* group) { return Sound::current().mixer().gain(group); }
    static SoundClipPtr clip(const char* name) { return Sound::current().clip(name); }

private:
    int _peak = 0;
};

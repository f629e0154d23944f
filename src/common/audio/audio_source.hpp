#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/scene/component.hpp"
#include "engine/sound/source.hpp"

// Lets an object sound, and falls silent with it. By itself it begins only while the player wants to hear sounds.
class AudioSource : public Component {
    REGISTERED_CLASS
public:
    SoundSource& source() { return _source; }

private:
    void onCreated() override;
    void onEnabled() override;
    void onDisabled() override { _source.stop(); }

    SoundClipPtr _clip;
    Text _group{"effects"};
    float _volume = 1, _pitch = 1;
    bool _loop = false, _playOnAwake = true;
    SoundSource _source;
};

// A sound that is always there, such as rain or a fire, unless music is off.
class AmbientMusicPlayer : public Component {
    REGISTERED_CLASS
    void onCreated() override;

    SoundClipPtr _ambientMusic;
    float _volume = 1;
};

namespace AudioSourceExtensions {
// Afterwards the source is stopped, and its volume 0.
void fadeOut(SoundSource& source, double fadeDuration, Action onFadeoutComplete = {});
}  // namespace AudioSourceExtensions

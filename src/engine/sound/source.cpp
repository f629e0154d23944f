/*
 * Holds the state of one source; nothing here touches the output. begin() enters it with the
 * current Sound, whose update() then steps the fade, reads the settings and replaces the voice
 * when _jumped is set, while stop() only resets the state and leaves the entry to the next update.
 */
#include "engine/sound/source.hpp"

#include <algorithm>
#include <cmath>

#include "engine/sound/sound.hpp"

void SoundSource::setClip(std::shared_ptr<SoundClip> clip) {
    if (clip == _clip) return;
    stop();
    _clip = std::move(clip);
}

void SoundSource::setVolume(float volume) {
    _volume = std::clamp(std::isnan(volume) ? 0 : volume, 0.0f, 2.0f);
    _fade = {};
}

void SoundSource::setPitch(float pitch) {
    _pitch = std::clamp(std::isnan(pitch) ? 1 : pitch, 0.1f, 4.0f);
}

void SoundSource::play(double from) {
    _leader = nullptr;
    begin(from);
}

void SoundSource::playInStepWith(const SoundSource& other) {
    _leader = &other;
    begin(other.position());
}

void SoundSource::begin(double from) {
    _fade = {};
    _late = 0;
    _playing = true;
    seek(from);
    Sound::current().add(*this);
}

void SoundSource::stop() {
    _playing = false;
    _position = 0;
    _fade = {};
}

void SoundSource::seek(double position) {
    double length = _clip && !_clip->waits() ? _clip->length() : 0;
    // While a clip is still on its way the length counts as 0, so the start falls back to 0.
    _position = std::clamp(std::isnan(position) ? 0 : position, 0.0, length);
    _jumped = true;
}

void SoundSource::fadeTo(float volume, double seconds) {
    if (!_playing || !(seconds > 0)) return setVolume(volume);
    _fade = {_volume, std::clamp(volume, 0.0f, 2.0f), 0, seconds, false};
}

void SoundSource::fadeOut(double seconds) {
    fadeTo(0, seconds);
    // fadeTo() leaves no fade for a source at rest or for no time; then it stops at once.
    if (_fade.duration > 0)
        _fade.thenStop = true;
    else
        stop();
}

void SoundSource::fade(double seconds) {
    if (_fade.duration <= 0) return;
    _fade.passed += seconds;
    auto part = static_cast<float>(std::min(_fade.passed / _fade.duration, 1.0));
    // From 1 to 0 over 2 s, 0.5 s gives 0.75. setVolume() would end the fade, so the field is
    // written directly.
    _volume = std::lerp(_fade.from, _fade.to, part);
    if (part < 1) return;
    bool thenStop = _fade.thenStop;
    _fade = {};
    if (thenStop) stop();
}

#include "common/audio/audio_source.hpp"

#include "common/audio/music_player.hpp"
#include "common/audio/sound_player.hpp"
#include "common/game/deferred.hpp"
#include "engine/scene/object.hpp"

const ClassInfo AudioSource::info("AudioSource", &Component::info, makes<AudioSource>(),
                                  {field("_clip", &AudioSource::_clip), field("_group", &AudioSource::_group),
                                   field("_volume", &AudioSource::_volume), field("_pitch", &AudioSource::_pitch),
                                   field("_loop", &AudioSource::_loop),
                                   field("_playOnAwake", &AudioSource::_playOnAwake)});
const ClassInfo AmbientMusicPlayer::info("AmbientMusicPlayer", &Component::info, makes<AmbientMusicPlayer>(),
                                         {field("_ambientMusic", &AmbientMusicPlayer::_ambientMusic),
                                          field("_volume", &AmbientMusicPlayer::_volume)});

void AudioSource::onCreated() {
    _source.setClip(_clip);
    _source.setGroup(_group.string());
    _source.setVolume(_volume);
    _source.setPitch(_pitch);
    _source.setLoop(_loop);
}
void AudioSource::onEnabled() {
    if (_playOnAwake && _source.clip() && !SoundPlayer::Mute()) _source.play();
}

void AmbientMusicPlayer::onCreated() {
    if (MusicPlayer::Mute() || !_ambientMusic) return;
    auto* speaker = object().get<AudioSource>();
    SoundSource& source = (speaker ? *speaker : object().add<AudioSource>()).source();
    source.setClip(_ambientMusic);
    source.setGroup("music");
    source.setVolume(_volume);
    source.setLoop(true);
    source.play();
}

void AudioSourceExtensions::fadeOut(SoundSource& source, double fadeDuration, Action onFadeoutComplete) {
    source.fadeOut(fadeDuration);
    if (onFadeoutComplete) Game::DelayedCallback(std::move(onFadeoutComplete), fadeDuration);
}

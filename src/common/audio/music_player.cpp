/*
 * Drives a SoundSource through the tracks of the current playlist and fades between lists with the
 * mixer. MusicPlayer::play leaves the sounding clip alone, changes over in step, or fades out and
 * lets the _fadeIn timer call transitionMusicOn. From there startNext picks a track, startCurrent
 * fetches it if need be, and start plays it and sets _trackEnd, which leads back to startNext.
 * Muting and ad pauses stop the source, and the list begins anew afterwards.
 */
#include "common/audio/music_player.hpp"

#include "base/time/random.hpp"
#include "common/audio/music_play_list.hpp"
#include "common/remote/remote_audio_loader.hpp"
#include "engine/sound/sound.hpp"
#include "framework/screens/context.hpp"

const ClassInfo MusicPlayer::info("MusicPlayer", &Component::info, makes<MusicPlayer>(),
                                  {field("_group", &MusicPlayer::_group)});

namespace {
// The mixer's two states of the music, whatever else is heard.
void fadeMusic(bool on, double seconds) {
    Sound::current().mixer().transitionTo(on ? "TransitionMusicOn" : "TransitionMusicOff", seconds);
}
}  // namespace

MusicPlayer& MusicPlayer::Singleton() {
    if (!SingletonExists()) throw GameError("No MusicPlayer Exists!");
    return *OnlyPlayer::Singleton();
}

void MusicPlayer::onCreated() {
    OnlyPlayer::onCreated();
    Game::OnAfterSceneReload->add(this, [] { setAdPause(false); });
}
void MusicPlayer::onDestroyed() {
    _source->stop();
}

// Switches

void MusicPlayer::setMute(bool mute) {
    if (!SingletonExists() || mute == Mute()) return;
    // The setting must change first, because transitionMusicOn gives up while Mute() holds.
    OnlyPlayer::setMute(mute);
    if (!mute) return Singleton().transitionMusicOn();
    Singleton()._trackEnd.stop();
    Singleton()._source->stop();
}

bool MusicPlayer::AdPause() {
    return !SingletonExists() || Singleton()._adPause;
}
void MusicPlayer::setAdPause(bool pause) {
    if (!SingletonExists() || pause == Singleton()._adPause) return;
    // Must be cleared before transitionMusicOn, since start does not play while it is set.
    Singleton()._adPause = pause;
    if (pause)
        Singleton()._source->stop();
    else if (!IsPlaying())
        Singleton().transitionMusicOn();
}

bool MusicPlayer::IsPlaying() {
    return SingletonExists() && Singleton().isPlaying();
}

// Playlists

MusicPlayer::Track* MusicPlayer::currentTrack() const {
    return _playlist && _track >= 0 ? &(*_playlist)[static_cast<size_t>(_track)] : nullptr;
}

void MusicPlayer::play(const PlaylistPtr& playlist) {
    bool same = playlist && playlist == _playlist && _track >= 0;
    _playlist = playlist;
    // Track 0 is provisional: it serves the clip comparison and the fade times below, until
    // transitionMusicOn chooses anew.
    if (!same) _track = 0;

    Track* track = currentTrack();
    if (track && track->playableClip() && track->playableClip() == _source->clip()) {
        // After stopMusic the clip is still in the source but faded out, so it has to be started
        // again.
        if (std::exchange(_stopped, false)) return transitionMusicOn();
        // Say A plays, B is asked for, and then A again before B began: the mixer comes back up
        // and B's timer is dropped.
        if (_fadeIn.waiting()) fadeMusic(true, track->fadeInTime);  // it was on its way out
        _fadeIn.stop();
        if (!same) endAfterTrack();
        return;
    }
    _stopped = false;
    _trackEnd.stop();
    if (!_source->clip()) {
        if (!track) return;
        fadeMusic(false, 0);
        return transitionMusicOn();
    }
    if (goOnInStep()) return;
    if (same && _fadeIn.waiting()) return;  // it is on its way
    _fadeIn.stop();
    // The fade and the wait both use the new track's fadeOutTime: with 0.5 the mixer is down after
    // half a second, just when the next track starts.
    transitionMusicOff();
    if (track) _fadeIn = afterSeconds(track->fadeOutTime, [this] { transitionMusicOn(); });
}

void MusicPlayer::transitionMusicOn() {
    _fadeIn.stop();
    if (Mute()) return;
    if (!_playlist) {
        Context* screen = Game::Context();
        auto* list = screen ? screen->object().getBelow<MusicPlayList>() : nullptr;
        if (list) list->initialize();
        return;
    }
    // Without a current track startNext has no loop flag to heed and, unless it shuffles, comes to
    // (-1 + 1) % count = 0.
    _track = -1;
    startNext();
    fadeMusic(true, currentTrack()->fadeInTime);
}

void MusicPlayer::transitionMusicOff() {
    if (Track* track = currentTrack()) fadeMusic(false, track->fadeOutTime);
}

void MusicPlayer::stopMusic() {
    // Only the mixer fades while the source runs on; without this flag play would take the unheard
    // clip for music that still plays.
    _stopped = true;
    _fadeIn.stop();
    transitionMusicOff();
}

// Variations of one piece change places in the middle of a bar. Says whether these two do.
bool MusicPlayer::goOnInStep() {
    Track* track = currentTrack();
    if (!track || !track->clip || !isPlaying() || track->inStepWith.empty()) return false;
    if (std::string_view(_source->clip()->name()).find(track->inStepWith.view()) == std::string_view::npos)
        return false;
    // The old source lives on in _leaving for its fade. The new one has no clip yet, so start does
    // not unload the one still heard.
    _leaving = std::exchange(_source, std::make_unique<SoundSource>());
    start(*track);
    _source->setVolume(0);
    _source->playInStepWith(*_leaving);
    _source->fadeTo(track->volume, track->fadeInTime);
    _leaving->fadeOut(track->fadeOutTime);
    return true;
}

// Tracks

void MusicPlayer::startNext() {
    if (!_playlist) return;
    auto count = static_cast<int>(_playlist->trackCount());
    Track* track = currentTrack();
    // Shuffling may draw the same track twice in a row. Otherwise a list of three goes 0, 1, 2, 0,
    // and a looping track stays where it is.
    if (_playlist->shuffle)
        _track = static_cast<int>(Random::current().integer(0, count));
    else if (!track || !track->loop)
        _track = (_track + 1) % count;
    startCurrent();
}

void MusicPlayer::startCurrent() {
    Track* track = currentTrack();
    if (!track) return;
    if (!track->loadable()) {
        if (track->playableClip()) start(*track);
        return;
    }
    // Holding the playlist keeps the track pointer valid during the fetch, even if another list
    // has taken over. TrackReady then starts the clip only if its track is still the current one.
    RemoteAudioLoader::LoadClip(
        [playlist = _playlist, track](const SoundClipPtr& clip) {
            track->loaded = clip;
            TrackReady(*track);
        },
        track->loadClipFrom);
}

void MusicPlayer::TrackReady(const Track& track) {
    if (SingletonExists() && Singleton().currentTrack() == &track) Singleton().start(track);
}

void MusicPlayer::start(const Track& track) {
    const SoundClipPtr& clip = track.playableClip();
    if (_source->clip() && _source->clip() != clip && !_source->clip()->keepLoaded()) _source->clip()->unload();
    _source->setClip(clip);
    _source->setGroup(_group.string());
    _source->setVolume(track.volume);
    _source->setLoop(_playlist->trackCount() == 1 || (track.loop && !_playlist->shuffle));
    _trackEnd.stop();
    if (Mute() || _adPause) return;
    Sound::current().mixer().setNumber("MusicPitch", track.pitchPercent);
    _source->play();
    endAfterTrack();
}

// Then comes the next one of the list.
void MusicPlayer::endAfterTrack() {
    _trackEnd.stop();
    Track* track = currentTrack();
    if (!track || _source->loop() || !isPlaying()) return;
    // At pitch 1.1 a clip of 120 seconds, 20 of them played, gets 0.9 * 120 - 20 = 88 seconds
    // more. The wait is at least one second.
    double length = (2 - track->pitchPercent) * _source->clip()->length() - _source->position();
    _trackEnd = afterSeconds(std::max(length, 1.0), [this] { startNext(); });
}

// Volume

Sequence MusicPlayer::adjustMusicVolume(float volume, double adjustDuration) {
    Sequence sequence(this);
    if (adjustDuration == 0) return sequence.call([this, volume] { _source->setVolume(volume); });
    return sequence.append(tween::to(
        this, [this] { return musicVolume(); }, [this](float now) { _source->setVolume(now); }, volume,
        adjustDuration));
}

Sequence MusicPlayer::adjustMusicVolumeForDuration(float volume, double duration, double startFadeDuration,
                                                   double endFadeDuration, Afterwards afterwards) {
    float then = afterwards == Afterwards::Full ? 1 : musicVolume();
    Sequence sequence(this);
    // The first fade runs within the wait: with a duration of 3 and fades of 0.5 and 1 seconds,
    // the volume is down at 0.5, held until 3 and back at 4.
    sequence.wait(duration).insert(0, adjustMusicVolume(volume, startFadeDuration));
    return sequence.append(adjustMusicVolume(then, endFadeDuration));
}

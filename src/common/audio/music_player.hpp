#pragma once

#include "common/audio/only_player.hpp"
#include "common/audio/playlist.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/sound/source.hpp"

// Plays the game's background music, one playlist at a time. What it plays is decided by the screens and dialogs,
// through MusicPlayList and Helpers::MusicStartNew. Without a player the static functions do nothing.
class MusicPlayer : public OnlyPlayer<MusicPlayer> {
    REGISTERED_CLASS
public:
    static constexpr const char* muteSetting = "musicMute";
    static MusicPlayer& Singleton();  // throws GameError when there is none

    static void setMute(bool mute);
    // While an ad plays; ends by itself with the next screen.
    static bool AdPause();
    static void setAdPause(bool pause);
    static bool IsPlaying();
    static void TrackReady(const MusicPlayListDefinition::MusicTrack& track);  // it was fetched

    // Fades over to another list. The one that plays already goes on undisturbed.
    void play(const PlaylistPtr& playlist);
    void stopMusic();  // until the next play
    void transitionMusicOn();
    void transitionMusicOff();

    // For scenes that want to be heard above it.
    Sequence adjustMusicVolume(float volume, double adjustDuration);
    enum class Afterwards { AsBefore, Full };
    Sequence adjustMusicVolumeForDuration(float volume, double duration, double startFadeDuration,
                                          double endFadeDuration, Afterwards afterwards = Afterwards::AsBefore);

    float musicVolume() const { return _source->volume(); }
    const PlaylistPtr& currentPlaylist() const { return _playlist; }
    bool isPlaying() const { return _source->isPlaying(); }
    const SoundSource& source() const { return *_source; }  // another one after each change between variations

private:
    using Track = MusicPlayListDefinition::MusicTrack;
    void onCreated() override;
    void onDestroyed() override;

    Track* currentTrack() const;
    void startNext();
    void startCurrent();
    void start(const Track& track);
    void endAfterTrack();
    bool goOnInStep();

    PlaylistPtr _playlist;
    int _track = -1;
    Text _group{"music"};
    std::unique_ptr<SoundSource> _source = std::make_unique<SoundSource>();
    std::unique_ptr<SoundSource> _leaving;  // fades while another takes over in step with it
    Routine _trackEnd, _fadeIn;
    bool _adPause = false, _stopped = false;
};

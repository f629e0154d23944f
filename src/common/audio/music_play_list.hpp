#pragma once

#include "common/audio/playlist.hpp"
#include "engine/scene/component.hpp"

// A screen's own music, on the screen's template: starts when the screen opens, and again when a dialog with music of
// its own has closed.
class MusicPlayList : public Component {
    REGISTERED_CLASS
public:
    enum class PlayBehaviour { AlwaysPlay, PlayIfNothingElsePlaying, PlayIfOtherPlaylistPlaying, NoMusic };

    void play();
    void startIfNotPlaying() { play(); }
    void updatePlaylist(const PlaylistPtr& playlist);

    virtual PlaylistPtr playListDefinition() const { return _playListDefinition; }
    void initialize();  // plays, the first time

protected:
    void onCreated() override { initialize(); }
    virtual void intializeInternal() { play(); }

private:
    PlayBehaviour _playBehaviour = PlayBehaviour::AlwaysPlay;
    PlaylistPtr _playListDefinition;
    bool _initialized = false;
};

// One whose music can be replaced for a while: by an event, or for the last balls of a round.
class ContextMusic : public MusicPlayList {
    REGISTERED_CLASS
public:
    void pushContextOverride(const PlaylistPtr& playlist);
    void popContextOverride(bool startIfNotPlaying);

    PlaylistPtr playListDefinition() const override;

private:
    std::vector<PlaylistPtr> _overrides;
};

// Music that comes with an object, such as a dialog or a decoration of a screen.
class MusicPlayerComponent : public Component {
    REGISTERED_CLASS
public:
    enum class Behaviour { PlayAsMainTrack, PlayDuringLifetime };

private:
    void onCreated() override;
    void onDestroyed() override;

    PlaylistPtr _playlist;
    Behaviour _playlistBehaviour = Behaviour::PlayAsMainTrack;
};

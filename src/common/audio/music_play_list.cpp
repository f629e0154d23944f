/*
 * Turns the music settings of screens and objects into requests to MusicPlayer.
 * MusicPlayList::play weighs the wanted list against the player's current one. It gets the wanted
 * list through the virtual playListDefinition, so that ContextMusic can answer with its latest
 * override. MusicPlayerComponent either puts its list into the screen's MusicPlayList or goes
 * straight to the player.
 */
#include "common/audio/music_play_list.hpp"

#include "common/audio/audio_source.hpp"
#include "common/audio/music_player.hpp"
#include "common/scene_helpers/music.hpp"
#include "common/settings/logging.hpp"
#include "framework/screens/context.hpp"

namespace {
using Play = MusicPlayList::PlayBehaviour;
const EnumNames<Play> playNames("PlayBehaviour", {{"AlwaysPlay", Play::AlwaysPlay},
                                                  {"PlayIfNothingElsePlaying", Play::PlayIfNothingElsePlaying},
                                                  {"PlayIfOtherPlaylistPlaying", Play::PlayIfOtherPlaylistPlaying},
                                                  {"NoMusic", Play::NoMusic}});
using Behaviour = MusicPlayerComponent::Behaviour;
const EnumNames<Behaviour> behaviourNames("Behaviour", {{"PlayAsMainTrack", Behaviour::PlayAsMainTrack},
                                                        {"PlayDuringLifetime", Behaviour::PlayDuringLifetime}});
}  // namespace

const ClassInfo MusicPlayList::info("MusicPlayList", &Component::info, makes<MusicPlayList>(),
                                    {field("_playBehaviour", &MusicPlayList::_playBehaviour),
                                     field("_playListDefinition", &MusicPlayList::_playListDefinition)},
                                    {method("play", &MusicPlayList::play)});
const ClassInfo ContextMusic::info("ContextMusic", &MusicPlayList::info, makes<ContextMusic>());
const ClassInfo MusicPlayerComponent::info("MusicPlayerComponent", &Component::info, makes<MusicPlayerComponent>(),
                                           {field("_playlist", &MusicPlayerComponent::_playlist),
                                            field("_playlistBehaviour", &MusicPlayerComponent::_playlistBehaviour)});

void MusicPlayList::initialize() {
    // The flag is set before anything plays, so a call that comes back here from
    // MusicPlayer::transitionMusicOn ends at once.
    if (!std::exchange(_initialized, true)) intializeInternal();
}

// The new list is still subject to _playBehaviour, and in a ContextMusic an override goes on
// hiding it.
void MusicPlayList::updatePlaylist(const PlaylistPtr& playlist) {
    _playListDefinition = playlist;
    play();
}

void MusicPlayList::play() {
    if (!MusicPlayer::SingletonExists()) return;
    MusicPlayer& player = MusicPlayer::Singleton();
    if (_playBehaviour == PlayBehaviour::NoMusic) return player.play(nullptr);

    PlaylistPtr wanted = playListDefinition();
    if (!wanted) return Helpers::Log("Play list not defined in context module");
    const PlaylistPtr& now = player.currentPlaylist();
    // Tests whether the player has a list, not whether it is heard: after stopMusic the list is
    // still set and this returns.
    if (_playBehaviour == PlayBehaviour::PlayIfNothingElsePlaying && now) return;
    // Comparing pointers is enough, since MusicPlayListDefinition::find gives out one shared
    // object per name.
    if (_playBehaviour == PlayBehaviour::PlayIfOtherPlaylistPlaying && now == wanted) return;
    player.play(wanted);
}

PlaylistPtr ContextMusic::playListDefinition() const {
    return _overrides.empty() ? MusicPlayList::playListDefinition() : _overrides.back();
}
void ContextMusic::pushContextOverride(const PlaylistPtr& playlist) {
    PlaylistPtr before = playListDefinition();
    _overrides.push_back(playlist);
    // Compares what is wanted before and after: with A on top, pushing A again starts nothing,
    // while pushing B does.
    if (playListDefinition() != before) startIfNotPlaying();
}
// Takes off the latest override, whoever pushed it, so overlapping users must pop in reverse
// order. The parameter hides the method of the same name, hence this->.
void ContextMusic::popContextOverride(bool startIfNotPlaying) {
    if (_overrides.empty()) return;
    PlaylistPtr before = playListDefinition();
    _overrides.pop_back();
    if (startIfNotPlaying && playListDefinition() != before) this->startIfNotPlaying();
}

void MusicPlayerComponent::onCreated() {
    if (!_playlist) return;
    if (_playlistBehaviour == Behaviour::PlayAsMainTrack) {
        // The list replaces the screen's own and stays there when this object goes.
        if (auto* list = Context::Get<MusicPlayList>()) list->updatePlaylist(_playlist);
    } else if (MusicPlayer::SingletonExists()) {
        // Goes past the screen's MusicPlayList, which keeps the list it had.
        MusicPlayer::Singleton().play(_playlist);
    }
}
void MusicPlayerComponent::onDestroyed() {
    if (_playlistBehaviour == Behaviour::PlayDuringLifetime) Helpers::MusicRestartMain();
}

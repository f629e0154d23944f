#include "common/scene_helpers/music.hpp"

#include "common/audio/music_play_list.hpp"
#include "common/audio/music_player.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/screens/context.hpp"

void Helpers::MusicStartNew(const PlaylistPtr& playlist) {
    if (playlist && !MusicPlayer::Mute()) MusicPlayer::Singleton().play(playlist);
}
void Helpers::MusicStartNew(const Text& path) {
    if (!path.empty() && !MusicPlayer::Mute()) MusicStartNew(MusicPlayListDefinition::find(path));
}
void Helpers::MusicRestartMain() {
    std::vector<Ref<MonoModal>> dialogs = MonoModal::OpenModals();
    auto playing = std::ranges::find_if(dialogs.rbegin(), dialogs.rend(),
                                        [](auto& dialog) { return !dialog->closing() && !dialog->music().empty(); });
    if (playing != dialogs.rend()) return MusicStartNew((*playing)->music());
    if (auto* list = Context::Get<MusicPlayList>()) list->startIfNotPlaying();
}
